#pragma once

#include "platform/device/lifetime.h"
#include "platform/device/photos/photo_asset.h"
#include "platform/views/controllers/navigation_controller.h"

class ImagePickerController;

struct PickedMedia {
  MediaType mediaType = MediaType::kPicture;
  QImage originalImage;  // upright, 4096 pixels a side at most; null for films and music
  QImage editedImage;    // the chosen square; null without allowsEditing
  QString path;          // of the library's file; empty from the camera
  QString title;
};

struct ImagePickerDelegate {
  std::function<void(ImagePickerController&, const PickedMedia&)> didFinishPickingMedia;
  std::function<void(ImagePickerController&)> didCancel;  // unanswered, the picker dismisses itself
};

// Lets the user choose one picture, film or piece of music from the library, or take a picture. Set it up and
// present it; the delegate dismisses it, or pushes a screen of its own onto it. Each presentation begins
// anew.
class ImagePickerController : public NavigationController {
 public:
  enum class SourceType { kPhotoLibrary = 0, kCamera = 1 };

  static bool isSourceTypeAvailable(SourceType type);

  SourceType sourceType = SourceType::kPhotoLibrary;
  MediaType mediaType = MediaType::kPicture;
  bool allowsEditing = false;  // the user chooses a square of the picture
  std::weak_ptr<ImagePickerDelegate> pickerDelegate;

  void viewWillAppear(bool animated) override;
  void viewDidDisappear(bool animated) override;
  bool keyPressed(const QKeyEvent& event) override;

  // What its screens report.
  void choose(const PhotoAsset& asset);
  void choose(const PickedMedia& media);
  void cancel();

 private:
  void begin();
  void finish(const PickedMedia& media);
  void showNotice(const QString& text);

  bool hasBegun_ = false;
  Lifetime reading_;
};
