#include "platform/views/touches/gesture_recognizer.h"

#include "platform/base/turn.h"
#include "platform/views/touches/touch_dispatcher.h"
#include "platform/views/tree/view.h"
#include "platform/views/tree/window_stack.h"

void GestureRecognizer::setEnabled(bool enabled) {
  isEnabled_ = enabled;
  if (!enabled) giveUp();
}

QPointF GestureRecognizer::location(const View* in) const {
  if (touches_.empty()) return {};
  QPointF sum;
  for (const auto& touch : touches_) sum += touch->location();
  const View* view = in ? in : view_;
  const QPointF middle = sum / double(touches_.size());
  return view ? view->fromScreen(middle) : middle;
}

void GestureRecognizer::touchesCancelled(Touch&) {
  setState(state_ == kBegan || state_ == kChanged ? kCancelled : kFailed);
}

bool GestureRecognizer::wantsTouch(const Touch& touch) const { return !touch.isSecondary(); }

void GestureRecognizer::setState(State state) {
  WindowStack::shared().dispatcher().recognizerMoved(*this, state);
}

void GestureRecognizer::giveUp() {
  const auto kept = shared_from_this();
  if (state_ == kBegan || state_ == kChanged) {
    setState(kCancelled);
  } else if (state_ == kPossible && (!touches_.empty() || held_)) {
    setState(kFailed);
  }
  WindowStack::shared().dispatcher().forget(*this);
}

void GestureRecognizer::report() {
  const auto kept = shared_from_this();
  const auto actions = actions_;
  for (const auto& action : actions) {
    const Turn turn(action.target_type());
    if (view_) action(*this);  // actions count on their view, which may have ended together with its window
  }
}
