#include "utilities/prepared_picture.h"

#include "utilities/files.h"
#include "utilities/images.h"

#include <QFileInfo>

namespace {

QImage within(QImage image, int side) {
  image.setDevicePixelRatio(1);  // the budget counts pixels
  return images::thumbnailWithImageWithoutScale(image, QSizeF(side, side));
}

bool writeFile(const QString& path, const QByteArray& data) {
  const QString full = files::fullPathOfFile(path);
  return !full.isNull() && !data.isEmpty() && files::createFolder(QFileInfo(full).path()) &&
         files::writeAtomically(full, data);
}

}  // namespace

PreparedPicture PreparedPicture::of(const QImage& image) {
  if (image.isNull()) return {};
  const QImage picture = within(image, kSide);
  const QByteArray data = images::jpegData(picture, kBytes);
  const QImage small = within(picture, kThumbnailSide);
  return {data, small.size() == picture.size() ? data : images::jpegAtQuality(small, 1), picture.size()};
}

bool PreparedPicture::write(const QString& path, const QString& thumbPath) const {
  if (!writeFile(path, data)) return false;
  if (thumbPath.isEmpty() || writeFile(thumbPath, thumbnail)) return true;
  files::deleteFile(path);
  return false;
}
