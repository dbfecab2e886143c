#pragma once

#include "platform/views/touches/long_press_gesture_recognizer.h"

// A finger that rests and is then lifted. It fails as soon as the finger moves.
class RJLongPressGestureRecognizer : public LongPressGestureRecognizer {
 protected:
  void touchesMoved(Touch& touch) override {
    LongPressGestureRecognizer::touchesMoved(touch);
    setState(kFailed);
  }
  void touchesEnded(Touch& touch) override {
    LongPressGestureRecognizer::touchesEnded(touch);
    setState(kFailed);
  }
};
