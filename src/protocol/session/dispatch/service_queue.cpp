#include "protocol/session/dispatch/service_queue.h"

void ServiceQueue::async(Block block) {
  {
    std::lock_guard lock(mutex_);
    waiting_.push_back(std::move(block));
    if (holds_ > 0) return;
  }
  queue_.async([this] { runNext(); });
}

void ServiceQueue::runNext() {
  Block block;
  {
    std::lock_guard lock(mutex_);
    if (holds_ > 0 || waiting_.empty()) return;
    block = std::move(waiting_.front());
    waiting_.pop_front();
  }
  block();
}

void ServiceQueue::pause() {
  hold([] {});
  queue_.sync([] {});
}

bool ServiceQueue::isPaused() const {
  std::lock_guard lock(mutex_);
  return holds_ > 0;
}

void ServiceQueue::hold(Block held) {
  {
    std::lock_guard lock(mutex_);
    ++holds_;
  }
  queue_.async(std::move(held));
}

void ServiceQueue::release() {
  size_t count = 0;
  {
    std::lock_guard lock(mutex_);
    if (--holds_ == 0) count = waiting_.size();
  }
  for (; count > 0; --count) queue_.async([this] { runNext(); });
}
