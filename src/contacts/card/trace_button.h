#pragma once

#include "platform/views/controls/button.h"
#include "platform/views/touches/touch.h"

// A button that tells where a finger has come down and gone up, without the usual leeway around it. A touch
// that a drag takes away counts as ended outside.
class TraceButton : public Button {
 public:
  using Button::Button;

  std::function<void(TraceButton&)> down, upIn, upOut;

  // The edges are outside.
  bool locateInSelf(const QPointF& point) const {
    return point.x() > 0 && point.x() < width() && point.y() > 0 && point.y() < height();
  }

 protected:
  bool beginTracking(Touch&) override {
    report(down);
    return true;
  }
  void endTracking(Touch& touch) override { report(locateInSelf(touch.location(this)) ? upIn : upOut); }
  void cancelTracking() override { report(upOut); }

 private:
  void report(const std::function<void(TraceButton&)>& phase) {
    if (phase) phase(*this);
  }
};
