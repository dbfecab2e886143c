#pragma once

#include "platform/base/operation_queue.h"

// The program's shared queues for work off the main thread. Any thread.
class ThreadManager {
 public:
  static ThreadManager& getInstance();

  // So many operations at a time: files of messages 5 each way, offline files that come 5 (those that go up
  // have a queue in their own room), other work 5, serial work 1.
  OperationQueue& chatAttachRecvQueue() { return chatAttachRecvQueue_; }
  OperationQueue& chatAttachSendQueue() { return chatAttachSendQueue_; }
  OperationQueue& offlineFileQueue() { return offlineFileQueue_; }
  OperationQueue& otherOperQueue() { return otherOperQueue_; }
  OperationQueue& serialOperQueue() { return serialOperQueue_; }

  // False, with nothing added, when the queue already holds an operation of the same non-empty name that is
  // not cancelled.
  static bool addOperation(std::shared_ptr<Operation> operation,
                           OperationQueue& queue = getInstance().otherOperQueue());
  static std::shared_ptr<Operation> operationWithName(
      const QString& name, const OperationQueue& queue = getInstance().otherOperQueue());

  // Always queued, also from the main thread.
  static void executeInMainThreadWithBlock(Queue::Block block);
  // The work as one operation of the queue; then the completion, if any, on the main thread.
  static void executeInBackgroundWithBlock(Queue::Block work, Queue::Block completion = {});
  static void executeInBackgroundWithBlock(Queue::Block work, OperationQueue& queue,
                                           Queue::Block completion = {});
  // On a thread that nobody waits for: for what the system may take minutes with. False if it has none left.
  static bool executeApartWithBlock(Queue::Block work);
  // What large things leave free in the heap would stay there for the day. It goes back to the system when
  // what follows them has been done, too.
  static void returnFreeMemorySoon();

 private:
  ThreadManager() = default;

  OperationQueue chatAttachRecvQueue_{"chatAttachRecv", 5};
  OperationQueue chatAttachSendQueue_{"chatAttachSend", 5};
  OperationQueue offlineFileQueue_{"offlineFile", 5};
  OperationQueue otherOperQueue_{"otherOper", 5};
  OperationQueue serialOperQueue_{"serialOper", 1};
};
