#include "platform/views/touches/tap_gesture_recognizer.h"

#include "platform/views/touches/touch.h"
#include "platform/views/tree/view.h"

#include <QLineF>

namespace {

constexpr double kNextTap = 0.35;  // seconds until the next tap has to begin
constexpr double kAllowedWay = 20;

}  // namespace

QPointF TapGestureRecognizer::location(const View* in) const {
  const View* target = in ? in : view();  // the fingers may have gone: a tap can wait for a double tap
  return target ? target->fromScreen(start_) : start_;
}

bool TapGestureRecognizer::wantsTouch(const Touch& touch) const {
  if (!GestureRecognizer::wantsTouch(touch) || (touch.isStray() && numberOfTapsRequired == 1)) return false;
  for (const View* at = touch.view(); at && at != view(); at = at->superview()) {
    if (at->holdsTaps()) return false;
  }
  return true;
}

bool TapGestureRecognizer::canPrevent(const GestureRecognizer& other) const {
  // Without being told to wait, a tap reports at once and the double tap still follows.
  const auto tap = dynamic_cast<const TapGestureRecognizer*>(&other);
  return !tap || tap->numberOfTapsRequired <= numberOfTapsRequired;
}

void TapGestureRecognizer::touchesBegan(Touch& touch) {
  patience_.stop();
  if (taps_ == 0 && numberOfTouches() == 1) start_ = touch.location();
  fingers_ = std::max(fingers_, numberOfTouches());
  if (fingers_ > numberOfTouchesRequired) setState(kFailed);
}

void TapGestureRecognizer::touchesMoved(Touch& touch) {
  if (numberOfTouchesRequired == 1 && QLineF(touch.location(), start_).length() > kAllowedWay)
    setState(kFailed);
}

void TapGestureRecognizer::touchesEnded(Touch&) {
  if (numberOfTouches() > 1) return;
  if (fingers_ < numberOfTouchesRequired) return setState(kFailed);
  fingers_ = 0;
  if (++taps_ == numberOfTapsRequired) return setState(kEnded);
  patience_ = Timer::once(kNextTap, [this] { setState(kFailed); });
}

void TapGestureRecognizer::reset() {
  patience_.stop();
  taps_ = 0;
  fingers_ = 0;
}
