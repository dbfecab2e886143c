#include "platform/views/touches/rotation_gesture_recognizer.h"

#include "platform/views/touches/touch.h"

#include <cmath>

namespace {

constexpr double kTurnSlop = 0.12;  // radians, about 7 degrees

}  // namespace

double RotationGestureRecognizer::angle() const {
  const QPointF way = touches()[1]->location() - touches()[0]->location();
  return std::atan2(way.y(), way.x());
}

void RotationGestureRecognizer::touchesBegan(Touch&) {
  if (numberOfTouches() != 2) return;
  last_ = angle();
}

void RotationGestureRecognizer::touchesMoved(Touch&) {
  if (numberOfTouches() < 2) return;
  const double now = angle();
  const double turn = std::remainder(now - last_, 2 * M_PI);  // the short way, also across half a turn
  if (state() == kPossible) {
    if (std::abs(turn) < kTurnSlop) return;
    last_ = now;
    return setState(kBegan);
  }
  last_ = now;
  rotation_ += turn;
  setState(kChanged);
}

void RotationGestureRecognizer::touchesEnded(Touch&) {
  if (numberOfTouches() > 2) return;
  if (state() != kPossible) return setState(kEnded);
  if (numberOfTouches() == 1) setState(kFailed);
}

void RotationGestureRecognizer::reset() { last_ = rotation_ = 0; }
