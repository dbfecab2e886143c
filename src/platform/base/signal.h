#pragma once

#include <memory>

// A moment that threads wait for: set once, from any thread. It is the only way to wait in this program. When
// the main thread waits, it serves the "run on main and wait" calls of workers meanwhile and nothing else, so
// a worker that waits for main while main waits for it goes on. Copies share the moment: whoever may outlive
// the waiter keeps a copy.
class Signal {
 public:
  Signal();
  void set() const;
  bool isSet() const;
  void wait() const;
  // Waits that many seconds of the program's clock at most; answers whether the signal was set.
  bool wait(double seconds) const;

 private:
  struct State;
  std::shared_ptr<State> state_;
};

// While one stands on the stack of a thread, that thread must not wait for anybody: a store save holds the
// writer, and whoever it waited for might want the writer too. A debug build aborts on a violation.
class NoWaitScope {
 public:
  NoWaitScope();
  ~NoWaitScope();
  NoWaitScope(const NoWaitScope&) = delete;
  NoWaitScope& operator=(const NoWaitScope&) = delete;
  static void check();
};
