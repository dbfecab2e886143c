#pragma once

#include "platform/base/operation_queue.h"

// Runs the handlers of a session one after the other. It can be held by two: by whoever pauses it, and by
// logins that wait for their answer to be judged. It runs when neither holds it.
class ServiceQueue final : public Queue {
 public:
  explicit ServiceQueue(const QString& name) : queue_(name) {}

  void async(Block block) override;

  // Waits for the running handler, unless called from one; does nothing when paused already.
  void pause();
  void resume();
  bool isPaused() const;

  // Holds the queue for a login and calls `held` once no handler runs any more. Never waits.
  void hold(Block held);
  void release();

 private:
  bool isHeld() const { return isPaused_ || holds_ > 0; }
  void runNext();
  void wakeUp();

  mutable std::mutex mutex_;
  std::deque<Block> waiting_;
  bool isPaused_ = false;
  int holds_ = 0;
  SerialQueue queue_;
};
