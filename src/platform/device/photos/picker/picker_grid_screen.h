#pragma once

#include "platform/base/notification_center.h"
#include "platform/device/photos/image_picker_controller.h"
#include "platform/views/lists/grid_view.h"

class Label;

// The assets of one album in the image picker, newest first.
class PickerGridScreen : public ViewController {
 public:
  PickerGridScreen(ImagePickerController& picker, QString albumIdentifier);

  void viewDidLoad() override;

 private:
  void reload();
  void show(std::vector<PhotoAlbum> albums);

  ImagePickerController& picker_;
  const QString albumIdentifier_;
  std::vector<PhotoAsset> assets_;
  std::shared_ptr<GridView> grid_;
  std::shared_ptr<Label> empty_;
  GridDataSource source_;
  GridDelegate events_;
  Observation changes_;
};
