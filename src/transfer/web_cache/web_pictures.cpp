#include "transfer/web_cache/web_pictures.h"

#include "platform/views/tree/image_view.h"
#include "transfer/web_cache/view_file_loader.h"
#include "utilities/images.h"

#include <QBuffer>
#include <QImageReader>

namespace {

constexpr int kLongestSide = 1600;  // pixels: more than the screen shows

std::any decode(const QByteArray& data) {
  QBuffer buffer;
  buffer.setData(data);
  QImageReader reader(&buffer);
  reader.setAutoTransform(true);
  if (const QSize size = reader.size(); std::max(size.width(), size.height()) > kLongestSide) {
    reader.setScaledSize(size.scaled(kLongestSide, kLongestSide, Qt::KeepAspectRatio));
  }
  const QImage picture = reader.read();
  return picture.isNull() ? std::any() : picture;
}

QByteArray encode(const std::any& picture) { return images::jpegData(std::any_cast<QImage>(picture)); }

// In megabytes; small ones count as one.
double cost(const std::any& picture) {
  return std::max(1.0, double(std::any_cast<QImage>(picture).sizeInBytes()) / (1 << 20));
}

}  // namespace

LMWebFileManager& web_pictures::manager() {
  // Workers may still use them when the statics end.
  static auto* manager = new LMWebFileManager(*new LMFileCache("pictures", decode, encode, cost), decode);
  return *manager;
}

QImage web_pictures::pictureOf(const LMWebFileManager::Result& result) {
  const auto* picture = std::any_cast<QImage>(&result.object);
  return picture ? *picture : QImage();
}

QImage web_pictures::kept(const QString& address) {
  return pictureOf(
      {.object = manager().fileCache().fileFromDiskCacheForKey(manager().cacheKeyForURL(address))});
}

void web_pictures::show(const std::shared_ptr<ImageView>& view, const QString& address,
                        const Image& placeholder) {
  const auto completed = [shown = view.get()](const LMWebFileManager::Result& result) {
    if (const QImage picture = pictureOf(result); !picture.isNull()) shown->setImage(picture);
  };
  view_file_loader::setFileWithURL(
      view, address, placeholder,
      {.options = LMWebFileManager::kRetryFailed, .completed = completed, .manager = &manager()});
}
