#include "platform/views/controls/progress_ring.h"

#include "platform/views/motion/animation.h"
#include "platform/views/tree/color.h"

ProgressRing::ProgressRing(const QRectF& frame) : View(frame) { View::setUserInteractionEnabled(false); }

void ProgressRing::setProgress(double progress, bool animated) {
  progress_ = std::clamp(progress, 0.0, 1.0);
  animate({animated ? 0.2 : 0, 0, Curve::kLinear}, [this] {
    animateShown(kFirstOwnProperty, [this, from = shownProgress_, to = progress_](double part) {
      shownProgress_ = from + (to - from) * part;
      setNeedsDisplay();
    });
  });
}

void ProgressRing::draw(QPainter& painter) {
  const double thickness = std::min(width(), height()) / 2 * 0.25;
  const QRectF ring = bounds().adjusted(thickness / 2, thickness / 2, -thickness / 2, -thickness / 2);
  painter.setBrush(Qt::NoBrush);
  painter.setPen(QPen(white(0, 0.3), thickness));
  painter.drawEllipse(ring);
  if (shownProgress_ <= 0) return;
  painter.setPen(QPen(Qt::white, thickness, Qt::SolidLine, Qt::RoundCap));
  painter.drawArc(ring, 90 * 16, -qRound(shownProgress_ * 360 * 16));
}
