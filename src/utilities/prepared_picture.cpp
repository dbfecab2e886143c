#include "utilities/prepared_picture.h"

#include "utilities/files.h"
#include "utilities/images.h"

#include <cmath>
#include <QFileInfo>

namespace {

QImage within(QImage image, const QSizeF& room) {
  image.setDevicePixelRatio(1);  // the budget counts pixels
  return images::thumbnailWithImageWithoutScale(image, room);
}

bool writeFile(const QString& path, const QByteArray& data) {
  const QString full = files::fullPathOfFile(path);
  return !full.isNull() && !data.isEmpty() && files::createFolder(QFileInfo(full).path()) &&
         files::writeAtomically(full, data);
}

}  // namespace

QSizeF PreparedPicture::room(const QSizeF& size) {
  constexpr double kLeastShorter = 400, kLongest = 16000;
  const auto [shorter, longer] = std::minmax({size.width(), size.height()});
  const double readable = std::ceil(kLeastShorter * longer / std::max(shorter, 1.0));
  const double side = std::clamp<double>(readable, kSide, kLongest);
  return {side, side};
}

PreparedPicture PreparedPicture::of(const QImage& image, const QSizeF& room) {
  if (image.isNull()) return {};
  const QImage picture = within(image, room);
  const QByteArray data = images::jpegData(picture, kBytes);
  const QImage small = within(picture, {kThumbnailSide, kThumbnailSide});
  return {data, small.size() == picture.size() ? data : images::jpegAtQuality(small, 1), picture.size()};
}

bool PreparedPicture::write(const QString& path, const QString& thumbPath) const {
  if (!writeFile(path, data)) return false;
  if (thumbPath.isEmpty() || writeFile(thumbPath, thumbnail)) return true;
  files::deleteFile(path);
  return false;
}
