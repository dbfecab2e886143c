#include "platform/device/photos/picture_file.h"

#include <cmath>
#include <QFileInfo>
#include <QImageReader>
#include <QPainter>

namespace {

// Photos of present cameras need more than the library allows by itself. Its limit counts only what is handed
// out, not what a decoder needs on the way to a small picture: hence the second one.
constexpr int kMostMegabytes = 512;
constexpr qint64 kMostPixels = qint64(kMostMegabytes) * 1024 * 1024 / 4;

class UprightReader : public QImageReader {
 public:
  explicit UprightReader(const QString& path) : QImageReader(path) {
    [[maybe_unused]] static const bool isAllowed = (setAllocationLimit(kMostMegabytes), true);
    setDecideFormatFromContent(true);
    setAutoTransform(true);
  }
  // The reader's own sizes are those of the picture as it is stored.
  QSize turned(const QSize& size) const {
    return transformation().testFlag(QImageIOHandler::TransformationRotate90) ? size.transposed() : size;
  }
};

}  // namespace

QSize picture_file::size(const QString& path) {
  if (!QFileInfo(path).isFile()) return {};
  const UprightReader reader(path);
  return reader.turned(reader.size());
}

QSize picture_file::shrunk(const QSize& size, const QSizeF& limit, Qt::AspectRatioMode mode) {
  if (size.isEmpty() || limit.isEmpty()) return size;
  const QSizeF scaled = QSizeF(size).scaled(limit, mode);
  if (scaled.width() >= size.width()) return size;
  // A hair's breadth below a whole pixel is rounding, not a smaller picture.
  const auto side = [](double length) { return std::max(1, int(std::floor(length + 1e-6))); };
  return {side(scaled.width()), side(scaled.height())};
}

QImage picture_file::read(const QString& path, const QSizeF& limit, Qt::AspectRatioMode mode,
                          QSize* natural) {
  if (!QFileInfo(path).isFile()) return {};  // without it the reader would load and ask all its plug-ins
  UprightReader reader(path);
  const QSize size = reader.turned(reader.size());
  if (qint64(size.width()) * size.height() > kMostPixels) return {};
  if (const QSize wanted = shrunk(size, limit, mode); wanted != size)
    reader.setScaledSize(reader.turned(wanted));
  QImage image = reader.read();
  if (natural) *natural = size.isEmpty() ? image.size() : size;
  // A damaged file may be larger than it has told.
  if (!image.isNull() && !reader.scaledSize().isValid() && image.size() != size)
    image = image.scaled(shrunk(image.size(), limit, mode), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  image.setDevicePixelRatio(1);
  return image;
}

QImage picture_file::onWhite(const QImage& picture) {
  if (!picture.hasAlphaChannel()) return picture;
  QImage opaque(picture.size(), QImage::Format_RGB32);
  opaque.fill(Qt::white);
  QPainter(&opaque).drawImage(opaque.rect(), picture);
  return opaque;
}
