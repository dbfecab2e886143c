#pragma once

#include "chat/media/doodle/doodle_popup.h"

class TuyaBackgroundEditView;

struct pTuyaBackgroundEditViewDelegate {
  std::function<void(TuyaBackgroundEditView&)> pickFromLibrary;
  std::function<void(TuyaBackgroundEditView&)> takeAPhoto;
  std::function<void(TuyaBackgroundEditView&, const Image& image)> pickedImage;  // null for blank
};

// What to draw on: a picture of the library or the camera, nothing, or one of three sheets.
class TuyaBackgroundEditView : public DoodlePopup {
 public:
  TuyaBackgroundEditView();

  std::weak_ptr<pTuyaBackgroundEditViewDelegate> delegate;

  void showFromView(const View& button) { showGridFromView(button); }
  void touchesEnded(Touch& touch) override;
};
