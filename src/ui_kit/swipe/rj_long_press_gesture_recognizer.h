#pragma once

#include "platform/views/touches/long_press_gesture_recognizer.h"
#include "platform/views/touches/touch.h"

// A finger that rests and is then lifted. It fails as soon as the finger moves. A slow click of the mouse is
// a click like any other, and the right button chooses nothing.
class RJLongPressGestureRecognizer : public LongPressGestureRecognizer {
 public:
  RJLongPressGestureRecognizer() { takesLeftButton = false; }

 protected:
  bool wantsTouch(const Touch& touch) const override {
    return !touch.isSecondary() && LongPressGestureRecognizer::wantsTouch(touch);
  }
  void touchesMoved(Touch& touch) override {
    LongPressGestureRecognizer::touchesMoved(touch);
    setState(kFailed);
  }
  void touchesEnded(Touch& touch) override {
    LongPressGestureRecognizer::touchesEnded(touch);
    setState(kFailed);
  }
};
