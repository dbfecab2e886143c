#include "platform/device/photos/picture_file.h"

#include "platform/base/picture_reader.h"

#include <cmath>
#include <QPainter>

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

QImage picture_file::onWhite(const QImage& picture) {
  if (!picture.hasAlphaChannel()) return picture;
  QImage opaque(picture.size(), QImage::Format_RGB32);
  opaque.fill(Qt::white);
  QPainter(&opaque).drawImage(opaque.rect(), picture);
  return opaque;
}
