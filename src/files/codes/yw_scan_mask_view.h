#pragma once

#include "platform/views/tree/color.h"
#include "platform/views/tree/view.h"

#include <QPainterPath>

// Dims what lies below it, except in the window.
class YWScanMaskView : public View {
 public:
  YWScanMaskView(const QRectF& frame, const QRectF& boxFrame) : View(frame), boxFrame_(boxFrame) {}

  void draw(QPainter& painter) override {
    QPainterPath around;
    around.addRect(bounds());
    around.addRect(boxFrame_);
    painter.fillPath(around, white(0, 0.6));
  }

 private:
  const QRectF boxFrame_;
};
