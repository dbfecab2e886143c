#pragma once

#include "platform/device/photos/image_picker_controller.h"
#include "platform/views/scrolling/scroll_view.h"

class ImageView;

// The user moves and zooms a picture behind a square window; what the window shows is the edited picture.
class PickerCropScreen : public ViewController {
 public:
  PickerCropScreen(ImagePickerController& picker, PickedMedia media)
      : picker_(picker), media_(std::move(media)) {}

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

 private:
  void addPicture(const QRectF& square);
  void choose();
  QRect chosenSquare() const;  // in the picture's pixels

  ImagePickerController& picker_;
  const PickedMedia media_;
  std::shared_ptr<ScrollView> window_;
  std::shared_ptr<ImageView> picture_;
  ScrollDelegate zooming_;
  Lifetime cutting_;
};
