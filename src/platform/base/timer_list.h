#pragma once

#include "platform/base/queue.h"

#include <atomic>
#include <condition_variable>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>

struct TimerState;

// All timers of the program in the order of their deadlines. A thread of its own hands them to their queues,
// or the test that holds the clock does.
class TimerList {
 public:
  static TimerList& shared();

  void add(std::shared_ptr<TimerState> timer, double deadline);
  // For a clock in the hands of a test.
  std::optional<double> nextDeadline();
  void fireDue(double uptime);
  void setManual(bool isManual);

 private:
  using Lock = std::unique_lock<std::mutex>;
  void serve();
  void fireFirst(Lock& lock);

  std::mutex mutex_;
  std::condition_variable changed_;
  std::multimap<double, std::shared_ptr<TimerState>> timers_;
  bool isManual_ = false;
  bool isServed_ = false;
};
