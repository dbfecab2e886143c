#pragma once

#include "platform/base/clock.h"

#include <atomic>

// A clock that stands still until somebody moves it: while one exists, it is the program's clock. Timers fire
// while it is moved, each at its own moment, with everything that follows from it done before the next one.
class ManualClock final : public Clock {
 public:
  // 5 March 2024, 14:07:09 UTC, unless told otherwise.
  explicit ManualClock(double since1970 = 1709647629);
  ~ManualClock() override;

  double since1970() const override;
  double uptime() const override;

  void advance(double seconds);
  // Jumps the date, as a user does in the settings; timers don't notice.
  void setSince1970(double seconds) { start_ = seconds - elapsed_; }

  // Runs the main queue until it is empty and no worker has anything left to do.
  static void settle();

 private:
  std::atomic<double> start_;
  std::atomic<double> elapsed_{0};
};
