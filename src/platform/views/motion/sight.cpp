#include "platform/views/motion/sight.h"

#include "platform/base/main_queue.h"

#include <mutex>
#include <vector>

namespace {

struct Gate final : Queue {
  void async(Block block) override {
    const std::lock_guard lock(mutex);
    if (isOpen) return runOnMain(std::move(block));
    waiting.push_back(std::move(block));
  }

  std::mutex mutex;
  bool isOpen = true;  // written on the main thread only
  std::vector<Block> waiting;
};

Gate& gate() {
  static auto* gate = new Gate;  // timers may fire after the statics
  return *gate;
}

}  // namespace

Queue& sight::queue() { return gate(); }

bool sight::isSeen() { return gate().isOpen; }

void sight::setSeen(bool isSeen) {
  const std::lock_guard lock(gate().mutex);
  gate().isOpen = isSeen;
  if (!isSeen) return;
  for (auto& block : std::exchange(gate().waiting, {})) runOnMain(std::move(block));
}
