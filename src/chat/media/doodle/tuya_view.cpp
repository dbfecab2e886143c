#include "chat/media/doodle/tuya_view.h"

#include "platform/views/touches/touch.h"
#include "platform/views/tree/phone.h"

TUYAView::TUYAView(const QRectF& frame)
    : View(frame),
      image_((frame.size() * Phone::shared().scale).toSize(), QImage::Format_ARGB32_Premultiplied) {
  setIsolated(true);  // the eraser must not reach the picture below
  setClipsToBounds(true);
  setTakesEveryClick(true);
  image_.setDevicePixelRatio(Phone::shared().scale);
  image_.fill(Qt::transparent);
}

void TUYAView::touchesBegan(Touch& touch) {
  View::touchesBegan(touch);
  if (!enable || drawing_) return;
  drawing_.emplace();
  pathArray_.push_back({QPainterPath(touch.location(this)), penColor, lineWidth, isEraser});
  setNeedsDisplay();
}

void TUYAView::touchesMoved(Touch& touch) {
  View::touchesMoved(touch);
  extend(touch);
}

void TUYAView::touchesEnded(Touch& touch) {
  View::touchesEnded(touch);
  finish(touch);
}

void TUYAView::touchesCancelled(Touch& touch) {
  View::touchesCancelled(touch);
  finish(touch);
}

// From midpoint to midpoint, bending through the places where the finger was seen.
void TUYAView::extend(const Touch& touch) {
  if (!drawing_) return;
  const QPointF before = touch.previousLocation(this);
  pathArray_.back().path.quadTo(before, (before + touch.location(this)) / 2);
  setNeedsDisplay();
}

void TUYAView::finish(const Touch& touch) {
  extend(touch);
  if (!drawing_) return;
  drawing_.reset();
  QPainter painter(&image_);
  pathArray_.back().stroke(painter);
}

void TUYAView::undoLatestStep() {
  if (!canUndo()) return;
  pathArray_.pop_back();
  update();
}

void TUYAView::clear() {
  pathArray_.clear();
  update();
}

void TUYAView::update() {
  drawing_.reset();
  image_.fill(Qt::transparent);
  QPainter painter(&image_);
  for (const QXRPen& pen : pathArray_) pen.stroke(painter);
  setNeedsDisplay();
}

void TUYAView::draw(QPainter& painter) {
  painter.drawImage(bounds(), image_);
  if (drawing_) pathArray_.back().stroke(painter);
}
