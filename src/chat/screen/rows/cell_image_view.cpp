#include "chat/screen/rows/cell_image_view.h"

#include "chat/screen/rows/qxr_progress_view.h"

#include <QPainter>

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

// A thumbnail is hardly ever shown at its own size. It is scaled once, and not for each frame of a scroll.
void CellImageView::draw(QPainter& painter) {
  constexpr int kLargestSide = 2048;
  const QImage source = image().pixels();
  const QSizeF exact = painter.deviceTransform().mapRect(bounds()).size();
  const QSize pixels = exact.toSize();
  if (source.isNull() || contentMode() != ContentMode::kScaleToFill || pixels.isEmpty() ||
      std::max(pixels.width(), pixels.height()) > kLargestSide) {
    return ImageView::draw(painter);
  }
  if (fittedKey_ != source.cacheKey() || fitted_.size() != pixels) {
    fitted_ = source.scaled(pixels, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    fittedKey_ = source.cacheKey();
  }
  Image(fitted_).draw(
      painter, {0, 0, width() * pixels.width() / exact.width(), height() * pixels.height() / exact.height()});
}
