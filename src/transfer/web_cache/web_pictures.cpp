#include "transfer/web_cache/web_pictures.h"

#include "platform/base/picture_reader.h"
#include "platform/device/photos/picture_file.h"
#include "platform/views/motion/animation.h"
#include "platform/views/tree/image_view.h"
#include "transfer/web_cache/view_file_loader.h"
#include "utilities/images.h"

namespace {

constexpr QSizeF kLimit(1600, 1600);  // pixels: more than the screen shows

std::any decode(const QByteArray& data) {
  const QImage picture = picture_file::decode(data, kLimit);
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
  static auto* const shared = [] {
    auto* manager = new LMWebFileManager(*new LMFileCache("pictures", decode, encode, cost), decode);
    manager->fileDownloader().accept = "image/*";
    return manager;
  }();
  return *shared;
}

QImage web_pictures::pictureOf(const LMWebFileManager::Result& result) {
  const auto* picture = std::any_cast<QImage>(&result.object);
  return picture ? *picture : QImage();
}

QSize web_pictures::keptSize(const QString& address) {
  LMFileCache& cache = manager().fileCache();
  const QString key = manager().cacheKeyForURL(address);
  const QImage picture = pictureOf({.object = cache.fileFromMemoryCacheForKey(key)});
  if (!picture.isNull()) return picture.size();
  const QByteArray data = cache.diskFileDataBySearchingAllPathsForKey(key).value_or(QByteArray());
  return picture_file::shrunk(PictureReader(data).size(), kLimit, Qt::KeepAspectRatio);
}

void web_pictures::show(const std::shared_ptr<ImageView>& view, const QString& address,
                        const Image& placeholder, bool fades) {
  const auto completed = [shown = view.get(), fades](const LMWebFileManager::Result& result) {
    const QImage picture = pictureOf(result);
    if (picture.isNull()) return;
    shown->setImage(picture);
    if (!fades || result.cacheType == LMFileCache::kMemory) return;
    shown->setAlpha(0);
    animate({0.3}, [shown] { shown->setAlpha(1); });
  };
  view_file_loader::setFileWithURL(
      view, address, placeholder,
      {.options = LMWebFileManager::kRetryFailed, .completed = completed, .manager = &manager()});
}
