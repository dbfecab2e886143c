#pragma once

#include "platform/base/main_queue.h"

#include <memory>

// Brings answers of hardware and workers to their receiver on the main queue, and drops them when the
// receiver has gone or has begun something else meanwhile. A member of the receiver; main thread.
class Lifetime {
 public:
  // What was made so far will call nobody any more.
  void renew() { token_ = std::make_shared<char>(); }

  // A closure that any thread may call; it queues the block with its arguments.
  template <class Block>
  auto onMain(Block block) const {
    return [token = std::weak_ptr(token_),
            block = std::make_shared<Block>(std::move(block))](auto... arguments) {
      runOnMain([token, block, arguments...] {
        if (!token.expired()) (*block)(arguments...);
      });
    };
  }

 private:
  std::shared_ptr<char> token_ = std::make_shared<char>();
};
