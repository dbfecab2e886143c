#pragma once

#include "platform/device/photos/photo_library.h"

// An asset as the picker shows it and hands it over.
struct ZT_AssetModel {
  PhotoAsset asset;
  bool selectable = false;
  int number = 0;  // its place among the picks, from 1; 0 when it isn't picked

  bool isPicked() const { return number > 0; }
  static ZT_AssetModel modelWithAsset(const PhotoAsset& asset, bool videoPickable);
};

using ZT_AlbumModel = PhotoAlbum;

// The asset picker's way into the photo library. Any thread.
class ZT_AssetPickerManager {
 public:
  // Comes on the main queue, once a worker has read the library: the picker then opens at once.
  static void handleAuthorizationWithCompletion(std::function<void(PhotoAuthorization)> completion);
  // Those that hold something, the camera roll first; each has its newest asset first.
  static std::vector<ZT_AlbumModel> getAllAlbums(bool videoPickable);
};
