#include "settings/lock/draw_table_view.h"

#include "platform/views/tree/color.h"

namespace {

QPointF centreOf(int dot) {
  const int column = (dot - 1) % 3, row = (dot - 1) / 3;
  return {11.0 * column + 4, 11.0 * row + 4};
}

}  // namespace

void DrawTableView::setKeyString(const QString& key) {
  keyString_ = key;
  setNeedsDisplay();
}

void DrawTableView::draw(QPainter& painter) {
  painter.setPen(QPen(Qt::black, 1));
  painter.setBrush(Qt::NoBrush);
  for (int dot = 1; dot <= 9; ++dot) painter.drawEllipse(centreOf(dot), 3.5, 3.5);
  painter.setPen(Qt::NoPen);
  painter.setBrush(rgb(255, 241, 89));
  for (const QString& dot : keyString_.split('0', Qt::SkipEmptyParts)) {
    painter.drawEllipse(centreOf(dot.toInt()), 3.0, 3.0);
  }
}
