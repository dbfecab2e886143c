#include "platform/views/controls/knob.h"

#include "platform/views/tree/color.h"

void drawKnob(QPainter& painter, const QPointF& center, double radius) {
  const QPointF below = center + QPointF(0, radius * 0.14);
  const double reach = radius * 1.3;
  QRadialGradient shadow(below, reach);
  shadow.setColorAt(radius / reach * 0.9, white(0, 0.2));
  shadow.setColorAt((1 + radius / reach) / 2, white(0, 0.05));
  shadow.setColorAt(1, white(0, 0));
  painter.setPen(Qt::NoPen);
  painter.setBrush(shadow);
  painter.drawEllipse(below, reach, reach);
  painter.setBrush(white(0, 0.06));
  painter.drawEllipse(center, radius + 0.25, radius + 0.25);
  painter.setBrush(Qt::white);
  painter.drawEllipse(center, radius, radius);
}
