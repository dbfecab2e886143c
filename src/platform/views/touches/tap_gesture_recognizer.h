#pragma once

#include "platform/base/timer.h"
#include "platform/views/touches/gesture_recognizer.h"

// One or more taps with one or more fingers. On a view that holds controls it leaves theirs alone.
class TapGestureRecognizer : public GestureRecognizer {
 public:
  int numberOfTapsRequired = 1;
  int numberOfTouchesRequired = 1;

  QPointF location(const View* in = nullptr) const override;

 protected:
  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void reset() override;
  bool wantsTouch(const Touch& touch) const override;
  bool canPrevent(const GestureRecognizer& other) const override;

 private:
  Timer patience_;
  QPointF start_;  // on the screen
  int taps_ = 0;
  int fingers_ = 0;
};
