#include "ui_kit/status/dragable_badge_view.h"

#include "platform/base/delegate.h"
#include "platform/views/motion/animation.h"
#include "platform/views/touches/gesture_recognizer.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/window.h"

#include <QLineF>

namespace {

// The badge has the finger from its first touch: neither the row below nor the list around it sees a tap or a
// drag.
class Grip final : public GestureRecognizer {
 public:
  // So far; a mouse is seldom quite still.
  bool isTap() const { return isTap_; }

 protected:
  void touchesBegan(Touch& touch) override {
    start_ = touch.location();
    isTap_ = !touch.isStray();
    setState(kBegan);
  }
  void touchesMoved(Touch& touch) override {
    if (QLineF(start_, touch.location()).length() > kTapWay) isTap_ = false;
    setState(kChanged);
  }
  void touchesEnded(Touch&) override { setState(kEnded); }

 private:
  static constexpr double kTapWay = 4;
  QPointF start_;
  bool isTap_ = false;
};

}  // namespace

DragableBadgeView::DragableBadgeView(const QRectF& frame) : View(frame) {
  setExclusiveTouch(true);
  addSubview(badge_);
  const auto grip = std::make_shared<Grip>();
  grip->addAction([this](GestureRecognizer& drag) { dragged(drag, static_cast<Grip&>(drag).isTap()); });
  addGestureRecognizer(grip);
}

void DragableBadgeView::layoutSubviews() {
  View::layoutSubviews();
  // It may be shaking: a frame would be that of the turned badge.
  badge_->setBounds(bounds());
  badge_->setCenter(bounds().center());
}

void DragableBadgeView::didMoveToSuperview() {
  if (!superview()) slime_->removeFromSuperview();
}

void DragableBadgeView::dragged(const GestureRecognizer& drag, bool isTap) {
  const auto kept = ref(this);
  const QPointF finger = drag.location(window());
  switch (drag.state()) {
    case GestureRecognizer::kBegan:
      return begin(finger);
    case GestureRecognizer::kChanged:
      return follow(finger);
    default:
      return end(drag.state() != GestureRecognizer::kEnded, isTap);
  }
}

void DragableBadgeView::begin(const QPointF& finger) {
  Window* const screen = window();
  if (!screen) return;
  isDragged_ = true;
  isSlimeBroken_ = false;
  home_ = weak(superview());
  homeFrame_ = frame();
  const QPointF middle = superview()->convert(center(), screen);
  grip_ = finger - middle;
  if (superview() != screen) {
    screen->addSubview(ref(this));
    setCenter(middle);
  }
  screen->insertBelow(slime_, this);
  slime_->stretch(middle, middle);
  shake();
}

void DragableBadgeView::follow(const QPointF& finger) {
  if (!isDragged_) return;
  setCenter(finger - grip_);
  if (!isSlimeBroken_) isSlimeBroken_ = !slime_->stretch(slime_->startPoint(), center());
}

void DragableBadgeView::end(bool isCancelled, bool isTap) {
  if (!std::exchange(isDragged_, false)) return;
  slime_->removeFromSuperview();
  const bool isFar = QLineF(slime_->startPoint(), center()).length() > SlimeView::kBreakingLength;
  const auto home = home_.lock();
  if (home) {
    if (superview() != home.get()) home->addSubview(ref(this));
    setFrame(homeFrame_);
    if (badge_->sizeThatFits({}).width() > width()) sizeToFit();  // it has counted on
  }
  const bool isDismissed =
      !isCancelled &&
      ((isSlimeBroken_ && isFar) ||
       (isTap && ask(delegate, &DragableBadgeDelegate::shouldDismissWhenSingleClickBadgeView, false, *this)));
  if (home && !isDismissed) return shake();
  setHidden(true);
  removeFromSuperview();
  if (isDismissed) ask(delegate, &DragableBadgeDelegate::didBrokenBadgeView, *this);
}

void DragableBadgeView::shake() {
  const auto swing = [badge = badge_](double degrees, const std::function<void(bool)>& next) {
    animate(
        {0.06}, [&] { badge->setTransform(QTransform().rotate(degrees)); }, next);
  };
  swing(14, [swing](bool) { swing(-10, [swing](bool) { swing(0, {}); }); });
}
