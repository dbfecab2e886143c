#include "platform/views/touches/pinch_gesture_recognizer.h"

#include "platform/views/touches/touch.h"

#include <QLineF>

namespace {

constexpr double kPinchSlop = 8;  // points by which the distance must change

}  // namespace

double PinchGestureRecognizer::distance() const {
  return std::max(1.0, QLineF(touches()[0]->location(), touches()[1]->location()).length());
}

void PinchGestureRecognizer::setScale(double scale) {
  if (numberOfTouches() >= 2 && scale > 0) start_ = distance() / scale;
  scale_ = scale;
}

void PinchGestureRecognizer::touchesBegan(Touch&) {
  if (numberOfTouches() != 2) return;
  start_ = distance() / scale_;  // a finger that comes back goes on where it left
}

void PinchGestureRecognizer::touchesMoved(Touch&) {
  if (numberOfTouches() < 2) return;
  const double now = distance();
  if (state() == kPossible) {
    if (std::abs(now - start_) < kPinchSlop) return;
    start_ = now;
    return setState(kBegan);
  }
  scale_ = now / start_;
  setState(kChanged);
}

void PinchGestureRecognizer::touchesEnded(Touch&) {
  if (numberOfTouches() > 2) return;
  if (state() != kPossible) return setState(kEnded);
  if (numberOfTouches() == 1) setState(kFailed);
}

void PinchGestureRecognizer::reset() {
  start_ = 0;
  scale_ = 1;
}
