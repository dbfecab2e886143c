#include "ui_kit/refresh/slime_view.h"

#include "platform/views/tree/phone.h"
#include "ui_kit/status/badge_label.h"

#include <QLineF>
#include <QPainterPath>

namespace {

constexpr double kRadius = 7.5;
constexpr double kThinnest = 0.35;  // of the radius, at the old place, just before it breaks

}  // namespace

SlimeView::SlimeView() : View(Phone::shared().screenBounds()) { setUserInteractionEnabled(false); }

bool SlimeView::stretch(const QPointF& start, const QPointF& end) {
  start_ = start;
  end_ = end;
  isDrawn_ = QLineF(start, end).length() < kBreakingLength;
  setNeedsDisplay();
  return isDrawn_;
}

void SlimeView::hide() {
  isDrawn_ = false;
  setNeedsDisplay();
}

void SlimeView::draw(QPainter& painter) {
  if (!isDrawn_) return;
  const QLineF way(start_, end_);
  const double old = kRadius * (1 - (1 - kThinnest) * way.length() / kBreakingLength);
  painter.setPen(Qt::NoPen);
  painter.setBrush(BadgeLabel::color());
  painter.drawEllipse(start_, old, old);
  painter.drawEllipse(end_, kRadius, kRadius);
  if (way.length() < 1) return;
  const QPointF middle = way.center();
  const QPointF aside = QPointF(-way.dy(), way.dx()) / way.length();
  QPainterPath body(start_ + aside * old);
  body.quadTo(middle + aside * old / 2, end_ + aside * kRadius);
  body.lineTo(end_ - aside * kRadius);
  body.quadTo(middle - aside * old / 2, start_ - aside * old);
  painter.drawPath(body);
}
