#include "utilities/images.h"

#include "platform/base/folders.h"
#include "platform/base/picture_reader.h"
#include "platform/base/pictures.h"
#include "platform/device/photos/picture_file.h"
#include "platform/views/tree/phone.h"
#include "utilities/digests.h"
#include "utilities/files.h"
#include "utilities/object_cache.h"

#include <cmath>
#include <mutex>
#include <QBuffer>
#include <QDateTime>
#include <QFileInfo>
#include <QHash>
#include <QPainter>
#include <QtMath>

namespace {

QSizeF pointsOf(const QImage& image) { return image.deviceIndependentSize(); }

QSizeF fitted(QSizeF size, const QSizeF& limit) {
  if (limit.isEmpty() || size.isEmpty()) return size;
  if (size.width() > limit.width()) size = {limit.width(), size.height() * limit.width() / size.width()};
  if (size.height() > limit.height()) size = {size.width() * limit.height() / size.height(), limit.height()};
  return size;
}

QSize wholePixels(const QSizeF& size) {
  // A hair's breadth below a whole pixel is rounding, not a smaller picture.
  const auto side = [](double length) { return std::max(1, int(std::floor(length + 1e-6))); };
  return {side(size.width()), side(size.height())};
}

// An alpha channel alone says little: many programs write one that is opaque throughout.
bool isTransparent(const QImage& image) {
  if (!image.hasAlphaChannel()) return false;
  const QImage pixels = image.convertToFormat(QImage::Format_ARGB32);
  for (int y = 0; y < pixels.height(); ++y) {
    const auto* line = reinterpret_cast<const QRgb*>(pixels.constScanLine(y));
    if (std::any_of(line, line + pixels.width(), [](QRgb pixel) { return qAlpha(pixel) < 255; })) return true;
  }
  return false;
}

QString cacheKey(const QString& full, const QSizeF& size) {
  const QString documents = files::applicationDocumentsDirectory();
  const QString name = full.startsWith(documents) ? full.mid(documents.size()) : full;
  const double changed = double(QFileInfo(full).lastModified().toMSecsSinceEpoch()) / 1000;
  return QString("%1-{%2, %3}-%4").arg(name).arg(size.width()).arg(size.height()).arg(changed, 0, 'f', 6);
}

QString cachePath(const QString& full, const QString& key) {
  const QString extension = QFileInfo(full).suffix();
  return images::cacheImageDirectory() + '/' + digests::md5(key).toLower() +
         (extension.isEmpty() ? QString() : '.' + extension);
}

QByteArray encoded(const QImage& image) {
  if (!isTransparent(image)) return images::jpegData(image);
  QByteArray data;
  QBuffer buffer(&data);
  image.save(&buffer, "PNG");
  return data;
}

// Makes the scaled copy of a file and gives its picture. One that fits already is copied as it is, which
// keeps an animation moving, but no web page shows a TIFF.
QImage makeScaledCopy(const QString& full, const QSizeF& size, const QString& copy) {
  QSize natural;
  const QImage image = picture_file::read(full, size, Qt::KeepAspectRatio, &natural);
  if (image.isNull()) return {};
  files::createFolder(images::cacheImageDirectory());
  if (natural == image.size() && PictureReader(full).format() != "tiff") {
    if (const auto data = files::read(full)) files::writeAtomically(copy, *data);
    return image;
  }
  files::writeAtomically(copy, encoded(image));
  return image;
}

}  // namespace

Image images::pngImageNamed(const QString& name) {
  // Rows ask for the same ones whenever something of them changes.
  static std::mutex mutex;
  static QHash<QString, Image> known;
  std::lock_guard lock(mutex);
  Image& image = known[name];
  if (!image.isNull()) return image;
  const QSizeF size = pictures::sizeOf(name);
  if (size.isEmpty()) return {};
  image = Image(size, [name, size](QPainter& painter, const QRectF& target) {
    // Drawn anew for the zoom at hand, in quarter steps so that a window being resized doesn't fill the
    // memory.
    const QTransform& device = painter.deviceTransform();
    const double zoom = std::hypot(device.m11(), device.m12()) * target.width() / size.width();
    Image(pictures::named(name, std::clamp(std::ceil(zoom * 4) / 4, 1.0, 8.0))).draw(painter, target);
  });
  return image;
}

Image images::resizeImage(const Image& image) {
  const double x = image.size().width() / 2, y = image.size().height() / 2;
  return image.resizable({x, y, x, y});
}

Image images::resizeImageNamed(const QString& name) { return resizeImage(pictures::named(name)); }

Image images::imageWithColor(const QColor& color, double cornerRadius, const QSizeF& size) {
  return Image::solid(color, size, cornerRadius);
}

Image images::imageWithColor(const QColor& color, const QSizeF& size) {
  return imageWithColor(color, 0, size);
}

Image images::imageWithRectSize(const QSizeF& body, const QSizeF& arrow, double arrowOffset,
                                const QColor& fill, const QColor& stroke, double lineWidth) {
  const double w = body.width(), h = body.height(), s = lineWidth / 2, o = arrowOffset;
  const QPolygonF outline{{{s, h - s},
                           {o, h - s},
                           {o + arrow.width() / 2, h + arrow.height() - s},
                           {o + arrow.width(), h - s},
                           {w - s, h - s},
                           {w - s, s},
                           {s, s}}};
  const QSizeF size(std::floor(w), std::floor(h + arrow.height()));
  return Image(size, [=](QPainter& painter, const QRectF& target) {
    painter.setPen(QPen(stroke, lineWidth, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
    painter.setBrush(fill);
    painter.drawPolygon(outline.translated(target.topLeft()));
  });
}

QImage images::resizeImageWithSize(const QImage& image, const QSizeF& size, double scale) {
  if (image.isNull() || size.isEmpty()) return image;
  if (scale == 0) scale = Phone::shared().scale;
  QImage resized = image.scaled(wholePixels(size * scale), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  resized.setDevicePixelRatio(scale);
  return resized;
}

QImage images::thumbnailWithImageWithoutScale(const QImage& image, const QSizeF& limitSize) {
  const QSizeF size = fitted(pointsOf(image), limitSize);
  return size == pointsOf(image) ? image : resizeImageWithSize(image, size);
}

QImage images::rotateInRadians(const QImage& image, double angle) {
  if (angle == 0 || image.isNull()) return image;
  // A quarter turn in radians is never quite one; without this its canvas would be a pixel too wide.
  double degrees = qRadiansToDegrees(angle);
  if (std::abs(degrees - std::round(degrees)) < 1e-6) degrees = std::round(degrees);
  QImage turned = image.transformed(QTransform().rotate(degrees), Qt::SmoothTransformation);
  turned.setDevicePixelRatio(image.devicePixelRatio());
  return turned;
}

QImage images::addImage(const QImage& image, const QImage& other, const QPointF& point) {
  QImage both = image.convertToFormat(QImage::Format_ARGB32_Premultiplied);
  QPainter(&both).drawImage(point, other);
  return both;
}

QImage images::read(const QString& path, int maxPixelSize, QSize* natural) {
  return picture_file::read(files::fullPathOfFile(path), QSizeF(maxPixelSize, maxPixelSize),
                            Qt::KeepAspectRatio, natural);
}

QByteArray images::quicklyRead(const QByteArray& data) {
  constexpr int kSide = 1024;
  constexpr qint64 kMostPixels = 25'000'000;  // nobody has asked for it, so it may not cost much
  const QSize size = PictureReader(data).size();
  if (std::max(size.width(), size.height()) <= kSide) return data;
  if (qint64(size.width()) * size.height() > kMostPixels) return {};
  const QImage image = picture_file::decode(data, {kSide, kSide});
  return image.isNull() ? QByteArray() : encoded(image);
}

QByteArray images::jpegAtQuality(const QImage& image, double quality) {
  QByteArray data;
  QBuffer buffer(&data);
  return picture_file::onPaper(image).save(&buffer, "JPEG", std::clamp(qRound(quality * 100), 0, 100))
             ? data
             : QByteArray();
}

QByteArray images::jpegData(const QImage& image, qint64 limitDataLen) {
  if (limitDataLen <= 0) return jpegAtQuality(image, 0.9);
  const QImage opaque = picture_file::onPaper(image);
  QByteArray data;
  for (int tenths = 10; tenths >= 0; --tenths) {
    data = jpegAtQuality(opaque, tenths / 10.0);
    if (data.size() <= limitDataLen) break;
  }
  return data;
}

QImage images::saveToPath(const QImage& image, const QString& path, qint64 limitDataLen) {
  const QByteArray data = jpegData(image, limitDataLen);
  const QString full = files::fullPathOfFile(path);
  if (data.isEmpty() || full.isNull() || !files::writeAtomically(full, data)) return {};
  return limitDataLen > 0 ? QImage::fromData(data) : image;
}

QString images::cacheImageDirectory() { return folders::caches() + "/ImageCache"; }

QImage images::cacheImageAndWaitWithIdentifier(const QString& path, const QSizeF& size) {
  const QString full = files::fullPathOfFile(path);
  if (!files::fileExist(full)) return {};
  const QString key = cacheKey(full, size);
  ObjectCache& cache = ObjectCache::shared();
  if (const auto kept = cache.objectForKey<QImage>(key)) return *kept;
  QImage image;
  if (size.isEmpty()) {
    image = picture_file::read(full);
  } else {
    const QString copy = cachePath(full, key);
    if (files::fileExist(copy)) image = picture_file::read(copy);
    if (image.isNull()) image = makeScaledCopy(full, size, copy);
  }
  if (!image.isNull()) cache.setObject(image, key, std::ceil(double(image.sizeInBytes()) / 1048576));
  return image;
}

QString images::cacheImagePathAndWaitWithIdentifier(const QString& path, const QSizeF& size) {
  const QString full = files::fullPathOfFile(path);
  if (!files::fileExist(full)) return {};
  if (size.isEmpty()) return full;
  const QString copy = cachePath(full, cacheKey(full, size));
  if (!files::fileExist(copy)) makeScaledCopy(full, size, copy);
  return files::fileExist(copy) ? copy : QString();
}
