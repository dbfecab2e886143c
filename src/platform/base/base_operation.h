#pragma once

#include "platform/base/operation_queue.h"

// Base of the operations that their owners look up again: by name, or all of one class in a queue.
class BaseOperation : public Operation {
 public:
  using Operation::Operation;

  // The queue's operations of this class and its subclasses, oldest first.
  template <class Kind>
  static std::vector<std::shared_ptr<Kind>> allOperationInQueue(const OperationQueue& queue) {
    std::vector<std::shared_ptr<Kind>> found;
    for (auto& operation : queue.operations()) {
      if (auto kind = std::dynamic_pointer_cast<Kind>(operation)) found.push_back(std::move(kind));
    }
    return found;
  }

  template <class Kind>
  static void cancelAllOperationInQueue(const OperationQueue& queue) {
    for (auto& operation : allOperationInQueue<Kind>(queue)) operation->cancel();
  }
};
