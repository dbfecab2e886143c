#pragma once

#include "platform/device/camera/camera_view.h"
#include "platform/device/photos/image_picker_controller.h"

class Button;

// The camera of the image picker. A picture that was taken stands still until it is used or taken again.
class PickerShutterScreen : public ViewController {
 public:
  explicit PickerShutterScreen(ImagePickerController& picker) : picker_(picker) {}

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidDisappear(bool animated) override;

 private:
  void take();
  void setTaken(const QImage& picture);

  ImagePickerController& picker_;
  std::shared_ptr<CameraView> camera_;
  std::shared_ptr<Button> shutter_, back_, use_;
  QImage taken_;
};
