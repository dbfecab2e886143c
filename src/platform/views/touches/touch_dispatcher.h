#pragma once

#include "platform/base/timer.h"
#include "platform/views/touches/gesture_recognizer.h"
#include "platform/views/touches/touch.h"

#include <functional>
#include <vector>

// Brings touches to recognizers and views, and decides between recognizers. The receivers of a touch are
// found when it begins and stay the same until it ends, or until they leave the window.
class TouchDispatcher {
 public:
  using HitTest = std::function<View*(const QPointF&)>;

  void touch(int id, Touch::Phase phase, const QPointF& point, double time, bool isSecondary,
             const HitTest& hitTest);
  // Whoever answers for the view may go with it: its touches and gestures are cancelled while he is there.
  void viewLeft(View& view);
  // The same for all that is pressed in the view; what drags already goes on.
  void forgetPresses(const View& view);
  bool isPressed(const View& view) const;

  // A recognizer wants to go to another state.
  void recognizerMoved(GestureRecognizer& recognizer, GestureRecognizer::State state);
  void forget(GestureRecognizer& recognizer);

 private:
  using Recognizer = std::shared_ptr<GestureRecognizer>;
  struct Track {
    std::shared_ptr<Touch> touch;
    std::vector<Recognizer> recognizers;  // inner views first
    QPointF start;
    enum { kWaiting, kTold, kDone } view = kWaiting;
    Timer delay;
  };
  using TrackPointer = std::shared_ptr<Track>;

  void begin(const TrackPointer& track);
  void feed(Track& track, void (GestureRecognizer::*phase)(Touch&));
  void tellView(Track& track);
  void end(const TrackPointer& track);
  static void cancelView(Track& track);
  void cancelView(const GestureRecognizer& recognizer);

  static bool shareTouch(const GestureRecognizer& one, const GestureRecognizer& other);
  static bool goTogether(GestureRecognizer& one, GestureRecognizer& other);
  // Whether one must not begin before the other has failed.
  static bool awaits(GestureRecognizer& one, GestureRecognizer& other);
  bool isWaiting(GestureRecognizer& recognizer) const;
  void recognize(GestureRecognizer& recognizer, GestureRecognizer::State state);
  void releaseHeld();
  void resetIfDone(GestureRecognizer& recognizer);

  std::vector<TrackPointer> tracks_;
  std::vector<Recognizer> live_;  // watching touches, or waiting for the next tap
  // For counting taps.
  std::weak_ptr<View> lastView_;
  QPointF lastPoint_;
  double lastTime_ = -1;
  int lastCount_ = 0;
};
