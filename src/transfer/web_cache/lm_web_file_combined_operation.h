#pragma once

#include "platform/base/operation_queue.h"

// One request of LMWebFileManager, for cancelling it: in the cache or on the network, wherever it is. Main
// thread.
class LMWebFileCombinedOperation {
 public:
  bool isCancelled() const { return isCancelled_; }
  void cancel() {
    isCancelled_ = true;
    if (const auto query = std::exchange(cacheOperation, nullptr)) query->cancel();
    if (const auto block = std::exchange(cancelBlock_, nullptr)) block();
  }
  // Runs at once when it has been cancelled already.
  void setCancelBlock(std::function<void()> block) {
    cancelBlock_ = std::move(block);
    if (isCancelled_) cancel();
  }

  std::shared_ptr<Operation> cacheOperation;

 private:
  bool isCancelled_ = false;
  std::function<void()> cancelBlock_;
};
