#include "chat/media/pickers/assets/zt_asset_picker_manager.h"

ZT_AssetModel ZT_AssetModel::modelWithAsset(const PhotoAsset& asset, bool videoPickable) {
  return {asset,
          asset.mediaType == MediaType::kPicture || (asset.mediaType == MediaType::kVideo && videoPickable)};
}

void ZT_AssetPickerManager::handleAuthorizationWithCompletion(
    std::function<void(PhotoAuthorization)> completion) {
  PhotoLibrary::shared().findAlbums({}, [completion = std::move(completion)](const auto&) {
    completion(PhotoLibrary::shared().authorization());
  });
}

std::vector<ZT_AlbumModel> ZT_AssetPickerManager::getAllAlbums(bool videoPickable) {
  PhotoLibrary::Types types{MediaType::kPicture};
  if (videoPickable) types.push_back(MediaType::kVideo);
  std::vector<ZT_AlbumModel> albums = PhotoLibrary::shared().albums(types);
  std::erase_if(albums, [](const ZT_AlbumModel& album) { return album.assets.empty(); });
  return albums;
}
