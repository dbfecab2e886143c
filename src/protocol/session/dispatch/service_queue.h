#pragma once

#include "platform/base/operation_queue.h"

// Runs the handlers of a session one after the other. Whoever pauses it holds it, and so do logins that wait
// for their answer to be judged. It runs when nobody holds it.
class ServiceQueue final : public Queue {
 public:
  explicit ServiceQueue(const QString& name) : queue_(name) {}

  void async(Block block) override;

  // Waits for the running handler, unless called from one. Each pause needs its own end.
  void pause();
  void resume() { release(); }
  bool isPaused() const;

  // Holds the queue for a login and calls `held` once no handler runs any more. Never waits.
  void hold(Block held);
  void release();

 private:
  void runNext();

  mutable std::mutex mutex_;  // guards the next two
  std::deque<Block> waiting_;
  int holds_ = 0;
  SerialQueue queue_;
};
