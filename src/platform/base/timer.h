#pragma once

#include "platform/base/main_queue.h"

#include <memory>

struct TimerState;

// A delayed or repeated block on a queue, by the program's clock. It ends with this object: once stopped or
// destroyed on its own queue, a timer never fires again. Any thread may make one.
class Timer {
 public:
  Timer() = default;
  Timer(Timer&&) noexcept = default;
  Timer& operator=(Timer&& other) noexcept;
  ~Timer();

  [[nodiscard]] static Timer once(double seconds, Queue::Block fire, Queue& queue = MainQueue::shared());
  // A queue that is busy gets one firing at a time, never a heap of them.
  [[nodiscard]] static Timer repeating(double interval, Queue::Block fire,
                                       Queue& queue = MainQueue::shared());
  // Fires on the timers' own thread, for those that only wake somebody.
  [[nodiscard]] static Timer direct(double seconds, Queue::Block fire);

  void stop();
  // False after the single firing of a one-shot timer, too.
  bool isRunning() const;

 private:
  explicit Timer(std::shared_ptr<TimerState> state) : state_(std::move(state)) {}
  std::shared_ptr<TimerState> state_;
};

// A delayed block that nobody needs to call off.
void runAfter(double seconds, Queue::Block block, Queue& queue = MainQueue::shared());
