#include "platform/views/touches/input_time.h"

#include "platform/base/clock.h"
#include "platform/views/touches/touch.h"

#include <algorithm>
#include <QInputEvent>

double inputTime(const QInputEvent& event) {
  static struct {
    quint64 stamp = 0;  // of the desktop's clock, in milliseconds; 0 when an event has none
    double time = 0;
  } last;
  const double now = Clock::shared().uptime();
  const quint64 stamp = event.timestamp();
  const double passed = (double(stamp) - double(last.stamp)) / 1000;
  const bool isSoon = stamp != 0 && passed >= 0 && passed < Touch::kTapInterval;
  last = {stamp, isSoon ? std::min(now, last.time + passed) : now};
  return last.time;
}
