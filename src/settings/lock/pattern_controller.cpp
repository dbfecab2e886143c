#include "settings/lock/pattern_controller.h"

#include "platform/base/localized.h"
#include "platform/views/touches/touch.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/rows/page.h"
#include "utilities/geometry.h"

void PatternController::addBoard(double top, const DrawPatternLockView::Dots& dots) {
  setTitle(localized("signalPass"));
  nightDotView_ = DrawPatternLockView::withDots(dots);
  frame::setOrigin(*nightDotView_, {(page::width() - DrawPatternLockView::kSide) / 2, top});
  view()->addSubview(nightDotView_);
}

void PatternController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  way_back::setCanDrag(*this, false);
}

void PatternController::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  way_back::setCanDrag(*this, true);
}

void PatternController::touchesBegan(Touch& touch) {
  if (firstTouch_ || hold_.isRunning()) return;
  firstTouch_ = touch.id();
  nightDotView_->clearLightAndLine();
}

void PatternController::touchesMoved(Touch& touch) {
  if (firstTouch_ != touch.id()) return;
  // A quick hand has left the dot on which it began before its first move is told.
  nightDotView_->drawLineFromLastDotTo(touch.previousLocation(nightDotView_.get()));
  nightDotView_->drawLineFromLastDotTo(touch.location(nightDotView_.get()));
}

void PatternController::touchesEnded(Touch& touch) {
  if (firstTouch_ != touch.id()) return;
  firstTouch_.reset();
  if (const QString key = nightDotView_->getKey(); !key.isEmpty()) didDraw(key);
}

void PatternController::touchesCancelled(Touch& touch) {
  if (firstTouch_ != touch.id()) return;
  firstTouch_.reset();
  nightDotView_->clearLightAndLine();
}

void PatternController::holdDrawing() {
  view()->setUserInteractionEnabled(false);
  hold_ = Timer::once(0.5, [this] {
    nightDotView_->clearLightAndLine();
    view()->setUserInteractionEnabled(true);
  });
}
