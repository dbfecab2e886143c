#pragma once

#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/view.h"

// A tap beside something: beside the box of an alert, which it closes.
class TQAlertViewTapGestureRecognizer : public TapGestureRecognizer {
 public:
  std::weak_ptr<View> exclusionView;

 protected:
  bool wantsTouch(const Touch& touch) const override {
    const auto excluded = exclusionView.lock();
    if (excluded && excluded->bounds().contains(touch.location(excluded.get()))) return false;
    return TapGestureRecognizer::wantsTouch(touch);
  }
};
