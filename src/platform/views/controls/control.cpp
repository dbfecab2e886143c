#include "platform/views/controls/control.h"

#include "platform/base/turn.h"
#include "platform/views/touches/touch.h"

namespace {

constexpr double kReach = 70;  // a finger that has slipped off this far still presses

}  // namespace

unsigned Control::state() const {
  return (isHighlighted_ ? kHighlighted : 0u) | (isEnabled_ ? 0u : kDisabled) |
         (isSelected_ ? kSelected : 0u);
}

void Control::setEnabled(bool enabled) {
  if (isEnabled_ == enabled) return;
  isEnabled_ = enabled;
  stateDidChange();
}

void Control::setSelected(bool selected) {
  if (isSelected_ == selected) return;
  isSelected_ = selected;
  stateDidChange();
}

void Control::setHighlighted(bool highlighted) {
  if (isHighlighted_ == highlighted) return;
  isHighlighted_ = highlighted;
  stateDidChange();
}

void Control::stateDidChange() {
  setNeedsLayout();
  setNeedsDisplay();
}

void Control::addAction(ControlEvent event, Action action) {
  actions_.push_back({event, std::make_shared<Action>(std::move(action))});
}

void Control::removeActions(ControlEvent event) {
  std::erase_if(actions_, [=](const Entry& entry) { return entry.event == event; });
}

void Control::sendActions(ControlEvent event) {
  const auto kept = ref(this);
  std::vector<std::shared_ptr<Action>> due;  // an action may change the list
  for (const Entry& entry : actions_) {
    if (entry.event == event) due.push_back(entry.action);
  }
  for (const auto& action : due) {
    const Turn turn(action->target_type());
    (*action)(*this);
  }
}

View* Control::hitTest(const QPointF& point) {
  // A disabled control still covers what is below it.
  View* const found = View::hitTest(point);
  return found && !isEnabled_ ? this : found;
}

std::vector<QRectF> Control::pressPlaces() const {
  return isEnabled_ ? std::vector{bounds()} : std::vector<QRectF>();
}

void Control::touchesBegan(Touch& touch) {
  if (!isEnabled_ || isTracking_) return;
  if (!beginTracking(touch)) return;
  isTracking_ = isTouchInside_ = true;
  setHighlighted(true);
  sendActions(ControlEvent::kTouchDown);
  if (touch.tapCount() > 1) sendActions(ControlEvent::kTouchDownRepeat);
}

void Control::touchesMoved(Touch& touch) {
  if (!isTracking_) return;
  const bool wasInside = isTouchInside_;
  isTouchInside_ = bounds().adjusted(-kReach, -kReach, kReach, kReach).contains(touch.location(this));
  if (wasInside != isTouchInside_) {
    setHighlighted(isTouchInside_);
    sendActions(isTouchInside_ ? ControlEvent::kTouchDragEnter : ControlEvent::kTouchDragExit);
  }
  sendActions(isTouchInside_ ? ControlEvent::kTouchDragInside : ControlEvent::kTouchDragOutside);
  if (continueTracking(touch)) return;
  isTracking_ = isTouchInside_ = false;
  setHighlighted(false);
}

void Control::touchesEnded(Touch& touch) {
  if (!isTracking_) return;
  const auto kept = ref(this);
  const bool isInside = isTouchInside_;
  isTracking_ = isTouchInside_ = false;
  endTracking(touch);
  setHighlighted(false);
  sendActions(isInside ? ControlEvent::kTouchUpInside : ControlEvent::kTouchUpOutside);
}

void Control::touchesCancelled(Touch&) {
  if (!isTracking_) return;
  isTracking_ = isTouchInside_ = false;
  cancelTracking();
  setHighlighted(false);
  sendActions(ControlEvent::kTouchCancel);
}
