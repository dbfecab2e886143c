#pragma once

#include "platform/base/timer.h"
#include "platform/views/tree/image_view.h"

// Shows over the cover how far the timeline has been pulled down, and turns while it is refreshed.
class RefreshMark : public ImageView {
 public:
  static constexpr double kPull = 60;  // so far, and letting go refreshes

  RefreshMark();

  void follow(double pulled);
  // Turns for that many seconds.
  void turn(double seconds);
  bool isTurning() const { return turning_.isRunning(); }

 private:
  void setAngle(double degrees);

  Timer turning_;
};
