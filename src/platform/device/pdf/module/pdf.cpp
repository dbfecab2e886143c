#include "platform/device/modules.h"
#include "platform/device/pdf/pdf_document.h"

#include <QPainter>
#include <QPdfDocument>

namespace {

constexpr double kMostPixels = 16e6;
constexpr double kLongestSide = 16000;

// Qt lets one thread at a time into its PDF library.
class Document : public PdfDocument {
 public:
  bool load(const QString& path) {
    const bool isLoaded = document_.load(path) == QPdfDocument::Error::None && pageCount() > 0;
    document_.moveToThread(nullptr);  // it may end on any
    return isLoaded;
  }

  int pageCount() const override { return document_.pageCount(); }
  QSizeF pageSize(int page) const override {
    return page >= 0 && page < pageCount() ? document_.pagePointSize(page) : QSizeF();
  }

  QImage render(int page, int width) const override {
    const QSizeF paper = pageSize(page);
    if (paper.isEmpty() || width <= 0) return {};
    const double scale =
        std::min({width / paper.width(), std::sqrt(kMostPixels / (paper.width() * paper.height())),
                  kLongestSide / std::max(paper.width(), paper.height())});
    const QImage ink = document_.render(page, (paper * scale).toSize().expandedTo({1, 1}));
    if (ink.isNull()) return {};
    QImage picture(ink.size(), QImage::Format_RGB32);
    picture.fill(Qt::white);
    QPainter(&picture).drawImage(0, 0, ink);
    return picture;
  }

 private:
  mutable QPdfDocument document_{nullptr};
};

struct Pdf : PdfModule {
  std::shared_ptr<PdfDocument> open(const QString& path) override {
    const auto document = std::make_shared<Document>();
    return document->load(path) ? document : nullptr;
  }
};

}  // namespace

YARROWEN_MODULE(PdfModule, Pdf)
