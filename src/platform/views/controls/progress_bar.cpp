#include "platform/views/controls/progress_bar.h"

#include "platform/views/motion/animation.h"
#include "platform/views/tree/color.h"

ProgressBar::ProgressBar(const QRectF& frame)
    : View(frame), doneColor_(palette::tint()), restColor_(palette::track()) {}

void ProgressBar::setProgress(double progress, bool animated, double duration) {
  progress_ = std::clamp(progress, 0.0, 1.0);
  const auto move = [this, from = shownProgress_, to = progress_] {
    animateShown(kFirstOwnProperty, [this, from, to](double part) {
      shownProgress_ = from + (to - from) * part;
      setNeedsDisplay();
    });
  };
  if (animated) {
    animate({duration}, move);
  } else {
    withoutAnimation(move);
  }
}

void ProgressBar::setColors(const QColor& done, const QColor& rest) {
  doneColor_ = done;
  restColor_ = rest;
  setNeedsDisplay();
}

void ProgressBar::draw(QPainter& painter) {
  const QRectF all = bounds();
  QRectF done = all;
  done.setWidth(all.width() * shownProgress_);
  const double radius = std::min(all.height() / 2, 3.0);
  painter.setPen(Qt::NoPen);
  painter.setBrush(restColor_);
  painter.drawRoundedRect(all, radius, radius);
  if (shownProgress_ <= 0) return;
  done.setWidth(std::max(done.width(), radius * 2));
  painter.setBrush(doneColor_);
  painter.drawRoundedRect(done, radius, radius);
}
