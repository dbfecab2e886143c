#include "platform/base/main_queue.h"

#include "platform/base/signal.h"
#include "platform/base/turn.h"

#include <algorithm>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QTimerEvent>
#include <thread>

namespace {

const std::thread::id mainThread = std::this_thread::get_id();
constexpr qint64 kSliceMilliseconds = 4;

thread_local bool isWakingLate = false, owesWake = false;

}  // namespace

// Carries the queue into the event loop. Posted events are served before anything else, however many there
// are; so what a slice leaves over waits for a zero timer, behind the window system's own events.
class MainQueue::Waker final : public QObject {
 public:
  bool event(QEvent* event) override {
    if (event->type() != QEvent::User && event->type() != QEvent::Timer) return QObject::event(event);
    QElapsedTimer spent;
    spent.start();
    while (shared().runNext()) {
      if (spent.elapsed() < kSliceMilliseconds) continue;
      if (!timer_) timer_ = startTimer(0);
      return true;
    }
    if (timer_) killTimer(timer_);
    timer_ = 0;
    return true;
  }

 private:
  int timer_ = 0;
};

MainQueue& MainQueue::shared() {
  static MainQueue* queue = new MainQueue;  // workers may still post while the program ends
  return *queue;
}

bool MainQueue::isMainThread() { return std::this_thread::get_id() == mainThread; }

void MainQueue::push(Item item) {
  std::unique_lock lock(mutex_);
  items_.push_back(std::move(item));
  changed_.notify_all();
  if (isWakingLate && !items_.back().isAwaited) {
    owesWake = true;
  } else {
    wake(lock);
  }
}

void MainQueue::wake(std::unique_lock<std::mutex>& lock) {
  if (isWoken_ || !QCoreApplication::instance()) return;
  isWoken_ = true;
  if (!waker_) {
    waker_ = new Waker;
    waker_->moveToThread(QCoreApplication::instance()->thread());
  }
  lock.unlock();  // the main thread wants it as soon as it wakes
  QCoreApplication::postEvent(waker_, new QEvent(QEvent::User));
}

void MainQueue::async(Block block) { push({std::move(block), false}); }

void MainQueue::sync(const Block& block) {
  if (isMainThread()) return block();
  Signal done;
  push({[&block, done] {
          const Turn turn(block.target_type());
          block();
          done.set();
        },
        true});
  done.wait();
}

bool MainQueue::runNext() {
  Block block;
  {
    std::lock_guard lock(mutex_);
    if (items_.empty()) {
      isWoken_ = false;
      return false;
    }
    block = std::move(items_.front().block);
    items_.pop_front();
  }
  const Turn turn(block.target_type());
  block();
  block = nullptr;  // what it holds goes within its turn
  return true;
}

bool MainQueue::runPending() {
  bool ran = false;
  while (runNext()) ran = true;
  return ran;
}

void MainQueue::serveUntil(const std::function<bool()>& isDone) {
  std::unique_lock lock(mutex_);
  for (;;) {
    auto awaited =
        std::find_if(items_.begin(), items_.end(), [](const Item& item) { return item.isAwaited; });
    if (awaited != items_.end()) {
      Block block = std::move(awaited->block);
      items_.erase(awaited);
      lock.unlock();
      block();
      block = nullptr;
      lock.lock();
    } else if (isDone()) {
      return;
    } else {
      changed_.wait(lock);
    }
  }
}

MainQueue::LateWake::LateWake() { isWakingLate = true; }
MainQueue::LateWake::~LateWake() { endNow(); }

void MainQueue::LateWake::endNow() {
  isWakingLate = false;
  if (!std::exchange(owesWake, false)) return;
  std::unique_lock lock(shared().mutex_);
  if (!shared().items_.empty()) shared().wake(lock);
}

void MainQueue::notifyWaiters() {
  std::lock_guard lock(mutex_);
  changed_.notify_all();
}
