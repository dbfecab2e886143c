#include "protocol/session/dispatch/service_queue.h"

void ServiceQueue::async(Block block) {
  {
    std::lock_guard lock(mutex_);
    waiting_.push_back(std::move(block));
    if (isHeld()) return;
  }
  queue_.async([this] { runNext(); });
}

void ServiceQueue::runNext() {
  Block block;
  {
    std::lock_guard lock(mutex_);
    if (isHeld() || waiting_.empty()) return;
    block = std::move(waiting_.front());
    waiting_.pop_front();
  }
  block();
}

void ServiceQueue::wakeUp() {
  size_t count = 0;
  {
    std::lock_guard lock(mutex_);
    if (!isHeld()) count = waiting_.size();
  }
  for (; count > 0; --count) queue_.async([this] { runNext(); });
}

void ServiceQueue::pause() {
  {
    std::lock_guard lock(mutex_);
    if (isPaused_) return;
    isPaused_ = true;
  }
  queue_.sync([] {});
}

void ServiceQueue::resume() {
  {
    std::lock_guard lock(mutex_);
    isPaused_ = false;
  }
  wakeUp();
}

bool ServiceQueue::isPaused() const {
  std::lock_guard lock(mutex_);
  return isHeld();
}

void ServiceQueue::hold(Block held) {
  {
    std::lock_guard lock(mutex_);
    ++holds_;
  }
  queue_.async(std::move(held));
}

void ServiceQueue::release() {
  {
    std::lock_guard lock(mutex_);
    --holds_;
  }
  wakeUp();
}
