#include "chat/screen/rows/cell_image_view.h"

#include "chat/screen/rows/qxr_progress_view.h"

void CellImageView::updateDownProgress(int percent) {
  if (percent < 0) return;
  if (!downProgress_) {
    downProgress_ = std::make_shared<QXRProgressView>();
    downProgress_->setupWhiteBorder();
    downProgress_->setTag(144);
  }
  downProgress_->setFrame({5, height() - 15, width() - 10, 8});
  if (!downProgress_->superview()) addSubview(downProgress_);
  downProgress_->setProgress(percent);
}

void CellImageView::removeDownProgress() {
  if (downProgress_) downProgress_->removeFromSuperview();
}
