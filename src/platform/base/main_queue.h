#pragma once

#include "platform/base/queue.h"

#include <condition_variable>
#include <deque>
#include <mutex>

// The main thread's queue, strictly first in, first out. Screens, timers and delegates live there.
// Blocks run from the event loop; a long run of them is cut into slices, so that touches and painting get
// their turn.
class MainQueue final : public Queue {
 public:
  static MainQueue& shared();
  // The main thread is the one that ran the program's static initialisation.
  static bool isMainThread();

  void async(Block block) override;

  // Runs the block on the main thread and returns when it has ended; at once when called there. Such a block
  // overtakes queued ones only while the main thread itself waits for a worker (see Signal).
  void sync(const Block& block);

  // Runs what is queued now and what that queues, until the queue is empty. For tests and for the end of the
  // program, where no event loop runs. Answers whether anything ran.
  bool runPending();

  // While one stands on the stack of a thread, what that thread queues wakes the main thread only at the end:
  // for whoever holds what the main thread is going to want. If the thread has to wait itself, that is the
  // end.
  class LateWake {
   public:
    LateWake();
    ~LateWake();
    LateWake(const LateWake&) = delete;
    LateWake& operator=(const LateWake&) = delete;
    static void endNow();
  };

 private:
  friend class Signal;
  class Waker;
  struct Item {
    Block block;
    bool isAwaited;
  };

  MainQueue() = default;
  void push(Item item);
  // Unlocks it.
  void wake(std::unique_lock<std::mutex>& lock);
  bool runNext();
  // The main thread's side of Signal: serves awaited blocks until the predicate holds.
  void serveUntil(const std::function<bool()>& isDone);
  void notifyWaiters();

  std::mutex mutex_;
  std::condition_variable changed_;
  std::deque<Item> items_;
  Waker* waker_ = nullptr;
  bool isWoken_ = false;
};

// "Run on main": always queued, also from the main thread; callers count on returning first.
inline void runOnMain(Queue::Block block) { MainQueue::shared().async(std::move(block)); }
inline void runOnMainAndWait(const Queue::Block& block) { MainQueue::shared().sync(block); }
