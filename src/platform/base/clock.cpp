#include "platform/base/clock.h"

#include <atomic>
#include <chrono>

namespace {

class SystemClock final : public Clock {
 public:
  double since1970() const override { return seconds(std::chrono::system_clock::now()); }
  double uptime() const override { return seconds(std::chrono::steady_clock::now()); }

 private:
  template <class Point>
  static double seconds(Point point) {
    return std::chrono::duration<double>(point.time_since_epoch()).count();
  }
};

std::atomic<Clock*> installed{nullptr};

}  // namespace

Clock& Clock::shared() {
  // Never destroyed: the timers' thread reads it until the process is gone.
  static auto* system = new SystemClock;
  Clock* clock = installed.load(std::memory_order_acquire);
  return clock ? *clock : *system;
}

void Clock::install(Clock* clock) { installed.store(clock, std::memory_order_release); }

QDateTime Clock::now() const { return QDateTime::fromMSecsSinceEpoch(qint64(since1970() * 1000)); }
