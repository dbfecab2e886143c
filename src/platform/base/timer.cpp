#include "platform/base/timer.h"

#include "platform/base/clock.h"
#include "platform/base/timer_list.h"
#include "platform/base/turn.h"

struct TimerState : std::enable_shared_from_this<TimerState> {
  TimerState(Queue::Block block, Queue* target, double every)
      : fire(std::make_shared<Queue::Block>(std::move(block))), queue(target), interval(every) {}

  std::mutex mutex;
  std::shared_ptr<Queue::Block> fire;  // a firing that is under way holds it too
  Queue* queue;                        // null: on the timers' own thread
  double interval;                     // 0 for a single firing
  std::atomic<bool> isAlive{true};
  bool isQueued = false;
  bool isParked = false;  // out of the list, until its queue has come to the last firing

  void run() {
    std::unique_lock lock(mutex);
    isQueued = false;
    if (!isAlive) return;
    if (interval <= 0) isAlive = false;
    const auto block = fire;
    const bool wasParked = std::exchange(isParked, false);
    lock.unlock();
    if (wasParked) TimerList::shared().add(shared_from_this(), Clock::shared().uptime() + interval);
    const Turn turn(block->target_type());
    (*block)();
  }

  // False while the last firing still waits: a queue that rests has no timer wake up for it.
  bool takeTurn() {
    const std::lock_guard lock(mutex);
    isParked = std::exchange(isQueued, true);
    return !isParked;
  }

  // What the block has captured ends here, with nothing locked: its destructors may start timers.
  void stop() {
    std::unique_lock lock(mutex);
    isAlive = false;
    const auto block = std::move(fire);
    lock.unlock();
  }
};

namespace {

std::shared_ptr<TimerState> start(double seconds, double interval, Queue::Block fire, Queue* queue) {
  auto state = std::make_shared<TimerState>(std::move(fire), queue, interval);
  TimerList::shared().add(state, Clock::shared().uptime() + std::max(seconds, 0.0));
  return state;
}

}  // namespace

Timer Timer::once(double seconds, Queue::Block fire, Queue& queue) {
  return Timer(start(seconds, 0, std::move(fire), &queue));
}

Timer Timer::repeating(double interval, Queue::Block fire, Queue& queue) {
  const double atLeast = std::max(interval, 0.001);
  return Timer(start(atLeast, atLeast, std::move(fire), &queue));
}

Timer Timer::direct(double seconds, Queue::Block fire) {
  return Timer(start(seconds, 0, std::move(fire), nullptr));
}

Timer& Timer::operator=(Timer&& other) noexcept {
  if (this == &other) return *this;
  if (const auto old = std::exchange(state_, std::move(other.state_))) old->stop();
  return *this;
}

Timer::~Timer() { stop(); }

void Timer::stop() {
  if (const auto old = std::exchange(state_, nullptr)) old->stop();
}

bool Timer::isRunning() const { return state_ && state_->isAlive; }

void runAfter(double seconds, Queue::Block block, Queue& queue) {
  start(seconds, 0, std::move(block), &queue);
}

TimerList& TimerList::shared() {
  static TimerList* list = new TimerList;  // its thread ends with the process
  return *list;
}

void TimerList::add(std::shared_ptr<TimerState> timer, double deadline) {
  std::lock_guard lock(mutex_);
  timers_.emplace(deadline, std::move(timer));
  if (!isManual_ && !isServed_) {
    isServed_ = true;
    std::thread([this] { serve(); }).detach();
  }
  changed_.notify_one();
}

std::optional<double> TimerList::nextDeadline() {
  std::lock_guard lock(mutex_);
  std::erase_if(timers_, [](const auto& entry) { return !entry.second->isAlive; });
  if (timers_.empty()) return std::nullopt;
  return timers_.begin()->first;
}

void TimerList::fireDue(double uptime) {
  Lock lock(mutex_);
  while (!timers_.empty() && timers_.begin()->first <= uptime) fireFirst(lock);
}

void TimerList::setManual(bool isManual) {
  Lock lock(mutex_);
  isManual_ = isManual;
  const auto old = std::exchange(timers_, {});  // their deadlines belong to the other clock
  changed_.notify_one();
  lock.unlock();
  for (auto& [deadline, timer] : old) timer->stop();
}

void TimerList::fireFirst(Lock& lock) {
  auto first = timers_.begin();
  const double deadline = first->first;
  std::shared_ptr<TimerState> timer = std::move(first->second);
  timers_.erase(first);
  if (!timer->isAlive || !timer->takeTurn()) return;
  if (timer->interval > 0) {
    // After a pause (a sleeping machine) the rhythm starts anew instead of catching up.
    const double next = std::max(deadline + timer->interval, Clock::shared().uptime());
    timers_.emplace(next, timer);
  }
  lock.unlock();
  if (!timer->queue) {
    timer->run();
  } else {
    timer->queue->async([timer] { timer->run(); });
  }
  timer.reset();
  lock.lock();
}

void TimerList::serve() {
  Lock lock(mutex_);
  for (;;) {
    if (isManual_ || timers_.empty()) {
      changed_.wait(lock);
      continue;
    }
    const double rest = timers_.begin()->first - Clock::shared().uptime();
    if (rest > 0) {
      changed_.wait_for(lock, std::chrono::duration<double>(rest));
    } else {
      fireFirst(lock);
    }
  }
}
