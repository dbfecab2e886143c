#include "chat/media/doodle/qxr_pen.h"

void QXRPen::stroke(QPainter& painter) const {
  if (path.elementCount() == 0) return;
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  if (isEraser) painter.setCompositionMode(QPainter::CompositionMode_DestinationOut);
  painter.setPen(
      QPen(isEraser ? QColor(Qt::black) : color, lineWidth, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  painter.setBrush(Qt::NoBrush);
  if (path.isEmpty()) {
    painter.drawPoint(QPointF(path.elementAt(0)));  // a tap leaves a dot
  } else {
    painter.drawPath(path);
  }
  painter.restore();
}
