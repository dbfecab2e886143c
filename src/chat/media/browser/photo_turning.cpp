#include "chat/media/browser/photo_turning.h"

#include "chat/media/browser/vb_zooming_scroll_view.h"
#include "chat/media/paging/photo_pager.h"
#include "platform/views/motion/animation.h"
#include "platform/views/touches/rotation_gesture_recognizer.h"

#include <cmath>

PhotoTurning::PhotoTurning(View& view, PhotoPager& pager)
    : pager_(pager), fingers_(std::make_shared<RotationGestureRecognizer>()) {
  together_->shouldRecognizeSimultaneously = [](GestureRecognizer&, GestureRecognizer&) { return true; };
  fingers_->delegate = together_;
  fingers_->addAction([this, alive = std::weak_ptr(together_)](GestureRecognizer&) {
    if (!alive.expired()) follow();
  });
  view.addGestureRecognizer(fingers_);
}

void PhotoTurning::setEnabled(bool isEnabled) { fingers_->setEnabled(isEnabled); }
bool PhotoTurning::isEnabled() const { return fingers_->isEnabled(); }

void PhotoTurning::follow() {
  const bool isOver =
      fingers_->state() == GestureRecognizer::kEnded || fingers_->state() == GestureRecognizer::kCancelled;
  pager_.setScrollEnabled(isOver);
  auto* page = pager_.currentPage<VBZoomingScrollView>();
  if (!page || !page->photo()) return;
  if (!isOver) {
    page->setTransform(QTransform(page->transform()).rotateRadians(fingers_->rotation()));
    return fingers_->setRotation(0);
  }
  const double angle = std::atan2(page->transform().m12(), page->transform().m11());
  rest(qRound((angle < 0 ? angle + 2 * M_PI : angle) / M_PI_2));
}

void PhotoTurning::turnBy(int quarters) {
  rest((pager_.currentPage<VBZoomingScrollView>()->photo()->rotationCount + quarters) % 4);
}

void PhotoTurning::rest(int quarters) {
  auto& page = *pager_.currentPage<VBZoomingScrollView>();
  page.photo()->rotationCount = quarters;
  animate({0.25}, [&] {
    page.setTransform(turned(quarters));
    page.setFrame(pager_.frameForPageAtIndex(page.index));
    page.setMaxMinZoomScalesForCurrentBounds();
  });
}
