#pragma once

#include "platform/views/touches/pan_gesture_recognizer.h"

// Keeps drags in one direction for the control that has it, so that the list or pager around doesn't take the
// finger away; drags in the other direction it leaves to them.
class DragHold : public PanGestureRecognizer {
 public:
  explicit DragHold(Qt::Orientation direction) : direction_(direction) { cancelsTouchesInView = false; }

 protected:
  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;

 private:
  Qt::Orientation direction_;
  QPointF start_;
};
