#include "chat/screen/rows/qxr_progress_view.h"

#include "platform/views/motion/animation.h"
#include "platform/views/tree/color.h"

namespace {
const QColor kGreen(59, 194, 0);
}  // namespace

QXRProgressView::QXRProgressView(const QRectF& frame) {
  setUserInteractionEnabled(false);
  setClipsToBounds(true);
  setupGrayBorder();
  setProgressColor(kGreen);
  addSubview(progressLayer_);
  QXRProgressView::setFrame({frame.x(), frame.y(), frame.width(), 9});
}

void QXRProgressView::setupWhiteBorder() { setBorder(1, Qt::white); }

void QXRProgressView::setupGrayBorder() { setBorder(1, rgb(99, 99, 99)); }

void QXRProgressView::setFrame(const QRectF& frame) {
  if (frame == this->frame()) return;
  View::setFrame(frame);
  setCornerRadius(height() / 2);
  progressLayer_->setCornerRadius(height() / 2 - 1);
  placeBar();
}

void QXRProgressView::placeBar() {
  progressLayer_->setFrame({1, 1, std::max(0.0, width() - 2) * progress_ / 100, height() - 2});
}

void QXRProgressView::setProgress(int progress) {
  const int before = std::exchange(progress_, std::clamp(progress, 0, 100));
  if (progress_ == before) return;
  // It slides on, and jumps back.
  if (progress_ > before && before > 0) return animate({0.1, 0, Curve::kLinear}, [this] { placeBar(); });
  withoutAnimation([this] { placeBar(); });
}

void QXRProgressView::didMoveToSuperview() {
  if (superview()) return;
  setProgress(0);
  setProgressColor(kGreen);
}
