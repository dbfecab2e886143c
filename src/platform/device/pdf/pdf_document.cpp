#include "platform/device/pdf/pdf_document.h"

#include "platform/base/picture_reader.h"
#include "platform/device/modules.h"

#include <algorithm>
#include <cmath>
#include <QFileInfo>

namespace {

class ScannedPages : public PdfDocument {
 public:
  explicit ScannedPages(const QString& path) : path_(path) {
    constexpr int kMostPages = 1000;
    PictureReader reader(path);
    for (int page = 0, count = std::min(reader.pageCount(), kMostPages); page < count; ++page) {
      reader.turnTo(page);
      sizes_.push_back(reader.size());
    }
  }

  int pageCount() const override { return int(sizes_.size()); }
  QSizeF pageSize(int page) const override {
    constexpr double kPointsOfPixel = 72.0 / 200;  // at the fineness of a fax
    return QSizeF(sizes_.value(page)) * kPointsOfPixel;
  }

  QImage render(int page, int width) const override {
    const QSize whole = sizes_.value(page);
    if (whole.isEmpty() || width <= 0) return {};
    const double scale = std::min(
        {1.0, double(width) / whole.width(), std::sqrt(kMostPixels / whole.width() / whole.height())});
    PictureReader reader(path_);
    reader.turnTo(page);
    reader.setScaledSize((QSizeF(whole) * scale).toSize().expandedTo({1, 1}));
    return reader.read();
  }

 private:
  const QString path_;
  QList<QSize> sizes_;
};

}  // namespace

std::shared_ptr<PdfDocument> PdfDocument::open(const QString& path) {
  if (PictureReader(path).pageCount() > 1) return std::make_shared<ScannedPages>(path);
  auto* const module = QFileInfo(path).isFile() ? modules::get<PdfModule>() : nullptr;
  return module ? module->open(path) : nullptr;
}
