#pragma once

#include "platform/base/signal.h"

#include <deque>
#include <mutex>
#include <thread>

namespace objects {

// Lets one thread write at a time, in the order in which they came. A waiting main thread serves the "run on
// main and wait" calls of others; such a call may itself want to write, so a turn belongs to a thread, not to
// a call.
class WriterLock {
 public:
  void lock() {
    std::thread::id me = std::this_thread::get_id();
    std::unique_lock guard(mutex_);
    while (isTaken_ || (!waiting_.empty() && waiting_.front().thread != me)) {
      Signal turn;
      bool isQueued = false;
      for (auto& waiter : waiting_) {
        if (waiter.thread != me) continue;
        turn = waiter.turn;
        isQueued = true;
      }
      if (!isQueued) waiting_.push_back({me, turn});
      guard.unlock();
      turn.wait();
      guard.lock();
    }
    isTaken_ = true;
    if (!waiting_.empty()) waiting_.pop_front();
  }

  // Without waiting.
  bool try_lock() {
    std::lock_guard guard(mutex_);
    if (isTaken_ || !waiting_.empty()) return false;
    return isTaken_ = true;
  }

  void unlock() {
    std::lock_guard guard(mutex_);
    isTaken_ = false;
    if (!waiting_.empty()) waiting_.front().turn.set();
  }

 private:
  struct Waiter {
    std::thread::id thread;
    Signal turn;
  };
  std::mutex mutex_;
  std::deque<Waiter> waiting_;
  bool isTaken_ = false;
};

}  // namespace objects
