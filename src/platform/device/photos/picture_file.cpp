#include "platform/device/photos/picture_file.h"

#include "platform/base/picture_reader.h"

#include <cmath>
#include <QPainter>
#include <span>

namespace {

QImage readFrom(PictureReader& reader, const QSizeF& limit, Qt::AspectRatioMode mode, QSize* natural) {
  const QSize size = reader.size(), wanted = picture_file::shrunk(size, limit, mode);
  if (wanted != size) reader.setScaledSize(wanted);
  QImage image = reader.read();
  if (natural) *natural = size.isEmpty() ? image.size() : size;
  // A damaged file may be larger than it has told.
  if (!image.isNull() && wanted == size && image.size() != size) {
    image = image.scaled(picture_file::shrunk(image.size(), limit, mode), Qt::IgnoreAspectRatio,
                         Qt::SmoothTransformation);
  }
  image.setDevicePixelRatio(1);
  return image;
}

QImage on(const QColor& paper, const QImage& picture) {
  if (!picture.hasAlphaChannel()) return picture;
  QImage opaque(picture.size(), QImage::Format_RGB32);
  opaque.fill(paper);
  QPainter(&opaque).drawImage(opaque.rect(), picture);
  opaque.setDevicePixelRatio(picture.devicePixelRatio());
  return opaque;
}

// All that can be seen of it is as good as white.
bool isWhiteDrawing(const QImage& picture) {
  constexpr int kSeen = 26, kWhite = 230;  // of 255
  if (!picture.hasAlphaChannel()) return false;
  const QImage pixels = picture.convertToFormat(QImage::Format_ARGB32);
  bool isDrawn = false;
  for (int y = 0; y < pixels.height(); ++y) {
    for (const QRgb pixel :
         std::span(reinterpret_cast<const QRgb*>(pixels.constScanLine(y)), size_t(pixels.width()))) {
      if (qAlpha(pixel) < kSeen) continue;
      if (qGray(pixel) < kWhite) return false;
      isDrawn = true;
    }
  }
  return isDrawn;
}

}  // namespace

QSize picture_file::size(const QString& path) { return PictureReader(path).size(); }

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
  PictureReader reader(path);
  return readFrom(reader, limit, mode, natural);
}

QImage picture_file::decode(const QByteArray& data, const QSizeF& limit) {
  PictureReader reader(data);
  return readFrom(reader, limit, Qt::KeepAspectRatio, nullptr);
}

QImage picture_file::onWhite(const QImage& picture) { return on(Qt::white, picture); }

QImage picture_file::onPaper(const QImage& picture) {
  constexpr QColor kDark(51, 51, 51);
  return on(isWhiteDrawing(picture) ? kDark : QColor(Qt::white), picture);
}
