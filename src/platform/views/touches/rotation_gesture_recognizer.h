#pragma once

#include "platform/views/touches/gesture_recognizer.h"

// Two fingers that turn around each other.
class RotationGestureRecognizer : public GestureRecognizer {
 public:
  double rotation() const { return rotation_; }  // radians, clockwise, since the start
  void setRotation(double rotation) { rotation_ = rotation; }

 protected:
  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void reset() override;

 private:
  double angle() const;

  double last_ = 0;
  double rotation_ = 0;
};
