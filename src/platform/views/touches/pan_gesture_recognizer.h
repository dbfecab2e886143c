#pragma once

#include "platform/views/touches/gesture_recognizer.h"

#include <deque>

// A drag. It begins after 10 points of way; gestureRecognizerShouldBegin() can then look at the direction.
class PanGestureRecognizer : public GestureRecognizer {
 public:
  int minimumNumberOfTouches = 1;
  int maximumNumberOfTouches = 100;

  // The way since the touch went down, with the first points that woke the drag.
  QPointF translation(const View* in = nullptr) const;
  void setTranslation(const QPointF& translation, const View* in = nullptr);
  // Points a second over the last moments; zero after a rest.
  QPointF velocity(const View* in = nullptr) const;

 protected:
  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void reset() override;

 private:
  struct Sample {
    double time;
    QPointF way;
  };
  void add(Touch& touch);

  // Both on the screen; the first one can be set anew by the user.
  QPointF way_;
  QPointF path_;
  std::deque<Sample> samples_;
};
