#pragma once

#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/view.h"

// Gives a browser's view its two taps; the single one waits until no second can follow. Both tell the point
// of the screen, and neither calls an owner that has gone.
template <class Owner>
void addPageTaps(View& view, Owner* owner, void (Owner::*single)(const QPointF&),
                 void (Owner::*twice)(const QPointF&), const std::weak_ptr<GestureDelegate>& delegate = {}) {
  const auto add = [&](int taps, auto handle) {
    const auto tap = std::make_shared<TapGestureRecognizer>();
    tap->numberOfTapsRequired = taps;
    tap->delegate = delegate;
    tap->addAction([owner = weak(owner), handle](GestureRecognizer& tap) {
      const auto kept = owner.lock();
      if (kept && tap.view()) ((*kept).*handle)(tap.view()->convert(tap.location(), nullptr));
    });
    view.addGestureRecognizer(tap);
    return tap;
  };
  const auto doubleTap = add(2, twice);
  add(1, single)->requireToFail(doubleTap);
}
