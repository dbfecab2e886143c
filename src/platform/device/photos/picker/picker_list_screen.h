#pragma once

#include "platform/base/notification_center.h"
#include "platform/device/photos/image_picker_controller.h"
#include "platform/views/controllers/table_view_controller.h"

// The first screen of the image picker: the albums, or all pieces of music.
class PickerListScreen : public TableViewController {
 public:
  explicit PickerListScreen(ImagePickerController& picker);

  void viewDidLoad() override;

 private:
  bool listsMusic() const { return picker_.mediaType == MediaType::kAudio; }
  void reload();
  void show(std::vector<PhotoAlbum> albums);
  std::shared_ptr<TableViewCell> albumCell(const PhotoAlbum& album);
  std::shared_ptr<TableViewCell> musicCell(const PhotoAsset& piece);

  ImagePickerController& picker_;
  std::vector<PhotoAlbum> albums_;
  std::shared_ptr<Label> empty_;
  Observation changes_;
};
