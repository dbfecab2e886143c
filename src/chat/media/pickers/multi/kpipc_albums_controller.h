#pragma once

#include "platform/base/notification_center.h"
#include "platform/device/photos/photo_asset.h"
#include "platform/views/controllers/table_view_controller.h"

class KPImagePickerController;

// The first screen of the multi-photo picker: the albums, as the library has them at each moment.
class KPIPCAlbumsController : public TableViewController {
 public:
  explicit KPIPCAlbumsController(std::weak_ptr<KPImagePickerController> picker)
      : picker_(std::move(picker)) {}

  void viewDidLoad() override;

 private:
  void loadAssetsGroups();
  void didLoad(std::vector<PhotoAlbum> albums);

  const std::weak_ptr<KPImagePickerController> picker_;
  std::vector<std::shared_ptr<const PhotoAlbum>> assetsGroups_;
  Observation changes_;
};
