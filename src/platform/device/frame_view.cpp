#include "platform/device/frame_view.h"

FrameView::FrameView(const QRectF& frame) : View(frame) {
  setBackgroundColor(Qt::black);
  setClipsToBounds(true);
  setUserInteractionEnabled(false);
}

void FrameView::setPicture(const QImage& picture) {
  picture_ = picture;
  setNeedsDisplay();
}

void FrameView::setFills(bool fills) {
  fills_ = fills;
  setNeedsDisplay();
}

void FrameView::draw(QPainter& painter) {
  const QTransform toPixels = painter.deviceTransform();
  const QSize pixels = (bounds().size() * std::hypot(toPixels.m11(), toPixels.m12())).toSize();
  if (std::exchange(shownPixels_, pixels) != pixels && shownPixelsDidChange) shownPixelsDidChange();
  if (picture_.isNull()) return;
  const auto mode = fills_ ? Qt::KeepAspectRatioByExpanding : Qt::KeepAspectRatio;
  QRectF target(QPointF(), QSizeF(picture_.size()).scaled(bounds().size(), mode));
  target.moveCenter(bounds().center());
  painter.drawImage(target, picture_);
}
