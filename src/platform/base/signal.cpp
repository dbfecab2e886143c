#include "platform/base/signal.h"

#include "platform/base/main_queue.h"
#include "platform/base/timer.h"
#include "platform/base/work_count.h"

#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <vector>

namespace {

thread_local int noWaitScopes = 0;

// One wait. Whoever wakes it counts its thread as working again, so that no moment looks idle between the
// two.
struct Sleeper {
  bool isMain;
  bool isAwake = false;

  void wake() {
    if (isAwake) return;
    isAwake = true;
    if (!isMain) WorkCount::begin();
  }
};

}  // namespace

struct Signal::State {
  std::mutex mutex;
  std::condition_variable changed;
  bool isSet = false;
  std::vector<std::shared_ptr<Sleeper>> sleepers;

  void notify() {
    changed.notify_all();
    MainQueue::shared().notifyWaiters();
  }

  void sleep(const std::shared_ptr<Sleeper>& sleeper) {
    MainQueue::LateWake::endNow();
    std::unique_lock lock(mutex);
    if (isSet || sleeper->isAwake) return;
    sleepers.push_back(sleeper);
    if (sleeper->isMain) {
      lock.unlock();
      MainQueue::shared().serveUntil([&] {
        std::lock_guard guard(mutex);
        return sleeper->isAwake;
      });
      lock.lock();
    } else {
      WorkCount::end();
      changed.wait(lock, [&] { return sleeper->isAwake; });
    }
    std::erase(sleepers, sleeper);
  }
};

Signal::Signal() : state_(std::make_shared<State>()) {}

void Signal::set() const {
  auto state = state_;  // the waiter may drop the signal as soon as it wakes
  {
    std::lock_guard lock(state->mutex);
    if (state->isSet) return;
    state->isSet = true;
    for (auto& sleeper : state->sleepers) sleeper->wake();
  }
  state->notify();
}

bool Signal::isSet() const {
  std::lock_guard lock(state_->mutex);
  return state_->isSet;
}

void Signal::wait() const {
  NoWaitScope::check();
  state_->sleep(std::make_shared<Sleeper>(MainQueue::isMainThread()));
}

bool Signal::wait(double seconds) const {
  NoWaitScope::check();
  if (isSet()) return true;
  auto sleeper = std::make_shared<Sleeper>(MainQueue::isMainThread());
  Timer timeOut = Timer::direct(seconds, [state = state_, sleeper] {
    {
      std::lock_guard lock(state->mutex);
      if (state->isSet) return;
      sleeper->wake();
    }
    state->notify();
  });
  state_->sleep(sleeper);
  return isSet();
}

NoWaitScope::NoWaitScope() { ++noWaitScopes; }
NoWaitScope::~NoWaitScope() { --noWaitScopes; }

void NoWaitScope::check() {
#ifndef NDEBUG
  if (noWaitScopes == 0) return;
  std::fputs("A thread waits for another one inside a store save.\n", stderr);
  std::abort();
#endif
}
