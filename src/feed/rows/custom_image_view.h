#pragma once

#include "platform/views/tree/image_view.h"

class FileTranslation;

// A small square picture of a post. Its thumbnail is fetched when it is missing and read on a worker; one
// that was shown a moment ago is there at once.
class CustomImageView : public ImageView {
 public:
  CustomImageView();

  void setFileTranslation(FileTranslation* file);  // null: the placeholder
  // The picture of an advertisement, from the web.
  void setStrFileTranslation(const QString& url);
  // Of a file: not the placeholder.
  bool hasPicture() const { return hasPicture_; }

 private:
  class Request;
  using Picture = std::shared_ptr<const AnimatedImage>;

  void load();
  void show(const Picture& picture);

  FileTranslation* fileTranslation_ = nullptr;
  bool hasPicture_ = false;
  bool isFromWeb_ = false;
  std::shared_ptr<Request> request_;
};
