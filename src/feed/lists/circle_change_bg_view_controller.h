#pragma once

#include "platform/device/photos/image_picker_controller.h"
#include "ui_kit/rows/rows_view_controller.h"

// The user chooses a new cover for his feed, from the library or the camera.
class CircleChangeBGViewController : public RowsViewController {
 public:
  void viewDidLoad() override;

 protected:
  RowSections sections() override;

 private:
  void didFinishPicking(ImagePickerController& picker, const PickedMedia& media);

  ImagePickerDelegate picking_;
};
