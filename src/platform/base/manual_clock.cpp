#include "platform/base/manual_clock.h"

#include "platform/base/main_queue.h"
#include "platform/base/timer_list.h"
#include "platform/base/work_count.h"

#include <thread>

ManualClock::ManualClock(double since1970) : start_(since1970) {
  install(this);
  TimerList::shared().setManual(true);
}

ManualClock::~ManualClock() {
  TimerList::shared().setManual(false);
  install(nullptr);
}

double ManualClock::since1970() const { return start_ + elapsed_; }
double ManualClock::uptime() const { return elapsed_; }

void ManualClock::advance(double seconds) {
  const double target = elapsed_ + seconds;
  settle();
  while (auto next = TimerList::shared().nextDeadline()) {
    if (*next > target) break;
    elapsed_ = std::max<double>(elapsed_, *next);
    TimerList::shared().fireDue(elapsed_);
    settle();
  }
  elapsed_ = target;
  settle();
}

void ManualClock::settle() {
  for (;;) {
    const bool wasIdle = WorkCount::isIdle();
    if (MainQueue::shared().runPending()) continue;
    if (wasIdle) return;
    // Spinning would take the processor from those who are waited for.
    std::this_thread::sleep_for(std::chrono::microseconds(30));
  }
}
