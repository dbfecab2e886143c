#pragma once

#include <functional>

// Something that runs blocks: the main queue, a serial queue, an operation queue. Blocks never throw.
class Queue {
 public:
  using Block = std::function<void()>;

  virtual ~Queue() = default;
  // Queues the block and returns; the block never runs inside this call. Any thread may call it.
  virtual void async(Block block) = 0;
};
