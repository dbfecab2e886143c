#pragma once

#include "platform/device/photos/image_picker_controller.h"

// One picture from the camera or the library, of which the user chooses a square.
namespace picture_source {

// Presents the picker over the screen, or says why that can't be. The delegate dismisses it.
void present(ViewController& screen, ImagePickerController::SourceType source,
             const std::weak_ptr<ImagePickerDelegate>& delegate);

}  // namespace picture_source
