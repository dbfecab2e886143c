#include "platform/device/modules.h"
#include "platform/device/pdf/pdf_document.h"

#include <QBuffer>
#include <QFile>
#include <QPainter>
#include <QPdfDocument>

namespace {

constexpr double kLongestSide = 16000;

// The library leaves the fields of forms to an editor, which Qt hasn't got, and signatures with their seals
// are such fields. Notes of any other kind it draws as they look. This word takes as much room, and stands
// beside the other one anyway, so that a packed text doesn't grow.
const QByteArray kField = "/Widget", kNote = "/Annot ";

// Many producers pack their objects. What has been changed goes back into its place.
void showPackedFields(QByteArray& pdf) {
  constexpr qsizetype kLongestPack = 64 << 10;  // it may hold a thousand times as much
  qsizetype left = 4 << 20;
  for (qsizetype at = 0; left > 0 && (at = pdf.indexOf("/ObjStm", at)) >= 0;) {
    const qsizetype begin = pdf.indexOf('\n', pdf.indexOf("stream", at)) + 1;
    const qsizetype length = pdf.indexOf("endstream", begin) - begin;
    if (length <= 0) return;
    at = begin + length;
    if (length > kLongestPack) continue;
    left -= length;
    QByteArray objects = qUncompress(QByteArray(4, 0) + pdf.sliced(begin, length));
    if (!objects.contains(kField)) continue;
    const QByteArray packed = qCompress(objects.replace(kField, kNote), 9).sliced(4);
    if (packed.size() <= length) pdf.replace(begin, packed.size(), packed);
  }
}

void showFields(QByteArray& pdf) {
  pdf.replace(kField, kNote);
  if (!pdf.contains("/Encrypt")) showPackedFields(pdf);
}

// Qt lets one thread at a time into its PDF library.
class Document : public PdfDocument {
 public:
  bool load(const QString& path) {
    constexpr qint64 kMostInMemory = 64 << 20;
    QFile file(path);
    if (file.size() > kMostInMemory) {
      document_.load(path);
    } else if (file.open(QIODevice::ReadOnly)) {
      showFields(bytes_ = file.readAll());
      content_.open(QIODevice::ReadOnly);
      document_.load(&content_);
    }
    document_.moveToThread(nullptr);  // it may end on any
    return document_.error() == QPdfDocument::Error::None && pageCount() > 0;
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
    // With seals, signatures, remarks and what was filled in.
    QPdfDocumentRenderOptions options;
    options.setRenderFlags(QPdfDocumentRenderOptions::RenderFlag::Annotations);
    const QImage ink = document_.render(page, (paper * scale).toSize().expandedTo({1, 1}), options);
    if (ink.isNull()) return {};
    QImage picture(ink.size(), QImage::Format_RGB32);
    picture.fill(Qt::white);
    QPainter(&picture).drawImage(0, 0, ink);
    return picture;
  }

 private:
  QByteArray bytes_;
  QBuffer content_{&bytes_};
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
