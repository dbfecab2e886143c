#pragma once

#include "platform/base/timer.h"
#include "platform/views/touches/gesture_recognizer.h"

// A finger that rests. It begins while the finger is down, changes as it moves on and ends with it. The right
// mouse button begins it at once.
class LongPressGestureRecognizer : public GestureRecognizer {
 public:
  double minimumPressDuration = 0.5;
  double allowableMovement = 10;
  bool takesLeftButton = true;  // no: who rests on a text with it is about to select

 protected:
  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void reset() override;
  bool wantsTouch(const Touch& touch) const override;

 private:
  Timer press_;
  QPointF start_;
};
