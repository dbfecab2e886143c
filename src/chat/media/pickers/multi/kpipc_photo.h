#pragma once

#include "chat/media/paging/picture_load.h"
#include "chat/media/pickers/multi/kpipc_grid_item.h"

// Posted whenever a load ends, with or without a picture; the object is the photo's address as a quintptr.
inline const QString kKPIPCPhotoLoadingDidEndNotification = "KPIPCPhotoLoadingDidEndNotification";

// A photo of the picker's preview; a worker reads its picture. Main thread.
class KPIPCPhoto {
 public:
  using Ptr = std::shared_ptr<KPIPCPhoto>;
  explicit KPIPCPhoto(KPIPCGridItem::Ptr item) : item(std::move(item)) {}

  const KPIPCGridItem::Ptr item;

  const ShownPicture& image() const { return image_; }  // null until it has been loaded
  void loadUnderlyingImageAndNotify();
  void unloadImage();

 private:
  ShownPicture image_;
  PictureLoad load_;
};
