#pragma once

#include <QColor>
#include <QPainter>
#include <QPainterPath>

// One stroke of a doodle, in the colour and width that it was begun with.
struct QXRPen {
  QPainterPath path;
  QColor color;
  double lineWidth = 1;
  bool isEraser = false;  // takes away what earlier strokes have left

  void stroke(QPainter& painter) const;
};
