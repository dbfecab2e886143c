#pragma once

#include "platform/base/timer.h"
#include "platform/views/controls/progress_bar.h"

// The thin line above a web page. It fades once it is full.
class PageProgressBar : public ProgressBar {
 public:
  static constexpr double kAsked = 0.2, kStarted = 0.5, kEnded = 1;

  PageProgressBar(double top, double width);

  void advanceTo(double progress);

 private:
  Timer fading_;
};
