#pragma once

#include <atomic>

// Counts the blocks that worker queues have taken and not ended, without those that stand still in a Signal.
// Tests read it to know when everything that could happen has happened.
class WorkCount {
 public:
  static void begin() { ++count(); }
  static void end() { --count(); }
  static bool isIdle() { return count() == 0; }

 private:
  static std::atomic<int>& count();
};
