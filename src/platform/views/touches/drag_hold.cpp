#include "platform/views/touches/drag_hold.h"

#include "platform/views/touches/touch.h"

#include <cmath>

void DragHold::touchesBegan(Touch& touch) {
  start_ = touch.location();
  PanGestureRecognizer::touchesBegan(touch);
}

void DragHold::touchesMoved(Touch& touch) {
  const QPointF way = touch.location() - start_;
  const bool isAcross = std::abs(way.y()) > std::abs(way.x());
  const bool isMeant = isAcross == (direction_ == Qt::Vertical);
  if (state() == kPossible && way.manhattanLength() > 6 && !isMeant) {
    setState(kFailed);
    return;
  }
  PanGestureRecognizer::touchesMoved(touch);
}
