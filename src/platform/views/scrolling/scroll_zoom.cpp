#include "platform/views/scrolling/scroll_zoom.h"

#include "platform/views/motion/animation.h"
#include "platform/views/scrolling/scroll_view.h"
#include "platform/views/touches/pinch_gesture_recognizer.h"
#include "platform/views/touches/touch.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kSeconds = 0.3;

}  // namespace

View* ScrollZoom::zoomedView() const {
  return ask(scroll_.delegate(), &ScrollDelegate::viewForZooming, nullptr, scroll_);
}

ScrollZoom::Anchor ScrollZoom::anchorAt(const QPointF& place) const {
  return {scroll_.convert(place + scroll_.animatedOffset(), zoomedView()), place};
}

QPointF ScrollZoom::middle() const { return {scroll_.width() / 2, scroll_.height() / 2}; }

void ScrollZoom::setScale(double scale, bool animated) {
  if (!zoomedView()) {
    scale_ = scale;
    return;
  }
  change(scale, anchorAt(middle()), animated);
}

void ScrollZoom::showRect(const QRectF& rect, bool animated) {
  if (!zoomedView() || rect.isEmpty()) return;
  const double fitting = std::min(scroll_.width() / rect.width(), scroll_.height() / rect.height());
  change(fitting, {rect.center(), middle()}, animated);
}

void ScrollZoom::change(double scale, const Anchor& anchor, bool animated) {
  const auto zoomThere = [&] { zoom(std::clamp(scale, minimum, std::max(minimum, maximum)), anchor); };
  animated ? animate({kSeconds}, zoomThere) : zoomThere();
  ask(scroll_.delegate(), &ScrollDelegate::didEndZooming, scroll_, zoomedView(), scale_);
}

void ScrollZoom::zoom(double scale, const Anchor& anchor) {
  View* view = zoomedView();
  const QPointF origin = view->frame().topLeft();
  scale_ = scale;
  view->setTransform(QTransform::fromScale(scale, scale));
  const QSizeF size = view->frame().size();
  view->setFrame({origin, size});
  scroll_.setContentSize(size);
  ask(scroll_.delegate(), &ScrollDelegate::didZoom, scroll_);
  // The delegate may have placed the view anew.
  scroll_.setContentOffset(scroll_.restingOffset(view->convert(anchor.spot, &scroll_) - anchor.place));
}

void ScrollZoom::pinched(PinchGestureRecognizer& pinch) {
  const QPointF place = pinch.location(&scroll_) - scroll_.contentOffset();
  if (pinch.state() == GestureRecognizer::kBegan) {
    isPinching_ = true;
    startScale_ = scale_;
    anchor_ = anchorAt(place);
    ask(scroll_.delegate(), &ScrollDelegate::willBeginZooming, scroll_, zoomedView());
  }
  if (!isPinching_) return;
  if (pinch.state() == GestureRecognizer::kBegan || pinch.state() == GestureRecognizer::kChanged) {
    // Beyond its limits the picture follows less and less.
    constexpr double kYield = 0.4;
    const double wanted = startScale_ * pinch.scale();
    const double allowed = std::clamp(wanted, minimum, maximum);
    zoom(allowed * std::pow(wanted / allowed, kYield), {anchor_.spot, place});
  } else {
    anchor_.place = place;
    settle();
  }
}

bool ScrollZoom::wheelTurned(const Wheel& wheel) {
  if (!isPossible()) return false;
  const Anchor anchor = anchorAt(scroll_.fromScreen(wheel.location) - scroll_.contentOffset());
  const double scale = std::clamp(scale_ * wheel.magnification, minimum, maximum);
  if (scale == scale_) return true;
  ask(scroll_.delegate(), &ScrollDelegate::willBeginZooming, scroll_, zoomedView());
  zoom(scale, anchor);
  ask(scroll_.delegate(), &ScrollDelegate::didEndZooming, scroll_, zoomedView(), scale_);
  return true;
}

void ScrollZoom::settle() {
  isPinching_ = false;
  const double scale = std::clamp(scale_, minimum, maximum);
  if (scale != scale_) animate({kSeconds}, [&] { zoom(scale, anchor_); });
  ask(scroll_.delegate(), &ScrollDelegate::didEndZooming, scroll_, zoomedView(), scale_);
}
