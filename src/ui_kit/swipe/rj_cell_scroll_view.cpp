#include "ui_kit/swipe/rj_cell_scroll_view.h"

#include "platform/views/lists/table_view.h"
#include "platform/views/touches/pan_gesture_recognizer.h"
#include "platform/views/touches/touch.h"

#include <cmath>

namespace {

constexpr double kLevel = 0.25;  // points a second up or down

}  // namespace

RJCellScrollView::RJCellScrollView() {
  setShowsHorizontalIndicator(false);
  answers_->shouldRecognizeSimultaneously = [this](GestureRecognizer&, GestureRecognizer& other) {
    return goesAlongWith(other);
  };
  panGestureRecognizer()->delegate = answers_;
}

bool RJCellScrollView::goesAlongWith(const GestureRecognizer& other) const {
  if (other.view() == this) return false;
  const PanGestureRecognizer& pan = *panGestureRecognizer();
  if (other.view() == enclosing<TableView>()) return std::abs(pan.velocity(this).y()) <= kLevel;
  // To the right of a closed row without buttons there is nothing to uncover: the whole screen may follow.
  return contentOffset().x() <= 0 && pan.translation().x() > 0;
}

bool RJCellScrollView::gestureRecognizerShouldBegin(GestureRecognizer& recognizer) {
  if (!ScrollView::gestureRecognizerShouldBegin(recognizer)) return false;
  if (&recognizer != panGestureRecognizer().get() || !mayBeginDragging) return true;
  return mayBeginDragging(panGestureRecognizer()->translation().x() < 0);
}

// Two fingers on a touch pad drag as well.
bool RJCellScrollView::wheelTurned(const Wheel& wheel) {
  const bool isSideways = std::abs(wheel.delta.x()) > std::abs(wheel.delta.y());
  if (isSideways && !isDragging() && mayBeginDragging && !mayBeginDragging(wheel.delta.x() < 0)) return false;
  return ScrollView::wheelTurned(wheel);
}
