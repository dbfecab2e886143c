#pragma once

#include "platform/views/touches/gesture_recognizer.h"

// Two fingers that move apart or together.
class PinchGestureRecognizer : public GestureRecognizer {
 public:
  double scale() const { return scale_; }  // of the distance, since the start
  void setScale(double scale);

 protected:
  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void reset() override;

 private:
  double distance() const;

  double start_ = 0;
  double scale_ = 1;
};
