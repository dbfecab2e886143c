#include "platform/views/touches/long_press_gesture_recognizer.h"

#include "platform/views/touches/touch.h"

#include <QLineF>

bool LongPressGestureRecognizer::wantsTouch(const Touch& touch) const {
  return !touch.isStray() && (takesLeftButton || touch.id() != Touch::kMouse);
}

void LongPressGestureRecognizer::touchesBegan(Touch& touch) {
  if (numberOfTouches() > 1) {
    if (state() == kPossible) setState(kFailed);
    return;
  }
  start_ = touch.location();
  if (touch.isSecondary()) return setState(kBegan);
  press_ = Timer::once(minimumPressDuration, [this] {
    if (state() == kPossible) setState(kBegan);
  });
}

void LongPressGestureRecognizer::touchesMoved(Touch& touch) {
  if (state() != kPossible) {
    setState(kChanged);
  } else if (QLineF(touch.location(), start_).length() > allowableMovement) {
    setState(kFailed);
  }
}

void LongPressGestureRecognizer::touchesEnded(Touch&) {
  if (numberOfTouches() > 1) return;
  setState(state() == kPossible ? kFailed : kEnded);
}

void LongPressGestureRecognizer::reset() { press_.stop(); }
