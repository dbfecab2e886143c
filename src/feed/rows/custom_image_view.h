#pragma once

#include "platform/base/notification_center.h"
#include "platform/views/tree/image_view.h"

class FileTranslation;

// A small square picture of a post. Its thumbnail is fetched when it is missing and read on a worker; one
// that was shown a moment ago is there at once.
class CustomImageView : public ImageView {
 public:
  CustomImageView();

  FileTranslation* fileTranslation() const { return fileTranslation_; }
  void setFileTranslation(FileTranslation* file);  // null: the placeholder
  // Not the placeholder.
  bool hasPicture() const { return hasPicture_; }

 private:
  using Picture = std::shared_ptr<const AnimatedImage>;

  void load();
  void show(const Picture& picture);

  FileTranslation* fileTranslation_ = nullptr;
  bool hasPicture_ = false;
  Observation download_;
};
