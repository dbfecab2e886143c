#include "platform/base/work_count.h"

std::atomic<int>& WorkCount::count() {
  static std::atomic<int> count{0};
  return count;
}
