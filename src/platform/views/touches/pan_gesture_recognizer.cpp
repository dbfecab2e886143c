#include "platform/views/touches/pan_gesture_recognizer.h"

#include "platform/base/clock.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/view.h"

namespace {

constexpr double kSlop = 10;     // points until a press becomes a drag
constexpr double kMemory = 0.1;  // seconds of way that make the speed
constexpr double kShortestSpan = 0.004;

// Turns a way on the screen into one in a view that may be scaled or turned.
QPointF turned(const QPointF& way, const View* in) {
  return in ? in->fromScreen(way) - in->fromScreen({}) : way;
}

}  // namespace

QPointF PanGestureRecognizer::translation(const View* in) const { return turned(way_, in ? in : view()); }

void PanGestureRecognizer::setTranslation(const QPointF& translation, const View* in) {
  const View* from = in ? in : view();
  way_ = from ? from->convert(translation, nullptr) - from->convert(QPointF(), nullptr) : translation;
}

QPointF PanGestureRecognizer::velocity(const View* in) const {
  if (samples_.size() < 2) return {};
  const double span = samples_.back().time - samples_.front().time;
  if (span < kShortestSpan) return {};
  return turned((samples_.back().way - samples_.front().way) / span, in ? in : view());
}

void PanGestureRecognizer::add(Touch& touch) {
  const QPointF step = touch.location() - touch.previousLocation();
  way_ += step / double(numberOfTouches());
  path_ += step / double(numberOfTouches());
  samples_.push_back({touch.timestamp(), path_});
  while (samples_.size() > 1 && samples_.front().time < touch.timestamp() - kMemory) samples_.pop_front();
}

void PanGestureRecognizer::touchesBegan(Touch& touch) {
  if (numberOfTouches() > maximumNumberOfTouches && state() == kPossible) return setState(kFailed);
  if (numberOfTouches() == 1) samples_.push_back({touch.timestamp(), path_});
}

void PanGestureRecognizer::touchesMoved(Touch& touch) {
  add(touch);
  if (state() != kPossible) return setState(kChanged);
  if (numberOfTouches() < minimumNumberOfTouches) return;
  if (std::hypot(way_.x(), way_.y()) >= kSlop) setState(kBegan);
}

void PanGestureRecognizer::touchesEnded(Touch& touch) {
  if (numberOfTouches() > 1) return;
  add(touch);
  setState(state() == kPossible ? kFailed : kEnded);
}

void PanGestureRecognizer::reset() {
  way_ = path_ = {};
  samples_.clear();
}
