#pragma once

#include "platform/base/operation_queue.h"
#include "platform/base/timer.h"
#include "transfer/engine/transfer_file.h"

// Files that wait for the attachment server, and the operations that work them off: five at most, each taking
// file after file. No file waits without an operation that will come to it. Any thread.
class WaitingList {
 public:
  using File = TransferFile::Ptr;
  using Match = std::function<bool(const TransferFile&)>;
  using MakeOperation = std::function<std::shared_ptr<Operation>(WaitingList&)>;

  WaitingList(OperationQueue& queue, MakeOperation makeOperation)
      : queue_(queue), makeOperation_(std::move(makeOperation)) {}

  static Match withId(qint64 fileId);

  // Drops a file when an equal one waits or is being moved; `willAdd` runs for one that is taken.
  void push(const File& file, const std::function<void()>& willAdd = {});
  // The oldest one that waits.
  File pop();
  // Pushes it again two seconds after its last try, or up to one later. After many tries the pauses grow.
  void retry(const File& file);
  bool isEmpty() const;

  // One that is being moved, else one that waits, else one that waits for another try.
  File find(const Match& match) const;
  // Drops this very file, unless it has been begun.
  void withdraw(const File& file);
  // Stops this very file when it is being moved; it goes on as soon as no other is.
  void postpone(const File& file);
  // Cancels and gives the operation that moves such a file; without one, no such file waits any more.
  std::shared_ptr<Operation> remove(const Match& match);
  // Nothing waits afterwards, and all operations of the queue are cancelled. Gives what has waited;
  // `willCancel` hears of what is being moved.
  QList<File> clear(const std::function<void(TransferFile&)>& willCancel = {});

  // For the operations. One that gets no file ends.
  File take(const Operation& operation);
  // Its file is about to get its last state: whoever sees that may push the file again.
  void willEnd(const Operation& operation);
  // Its file gets another try. False when the operation has been cancelled.
  bool handBack(const Operation& operation);

 private:
  struct Worker {
    std::shared_ptr<Operation> operation;
    File file;
    bool isEnding = false;
    Signal released;  // it has let go of that file
  };

  Worker& workerOf(const Operation& operation);
  File next(const Worker& own);
  // Adds an operation while fewer than so many are at work.
  void hire(int most);
  void scan();

  OperationQueue& queue_;
  const MakeOperation makeOperation_;
  mutable std::recursive_mutex mutex_;  // guards the rest
  QList<File> list_;
  QList<File> retryList_;
  QList<File> postponedList_;
  std::vector<Worker> workers_;
  Timer timer_;
};
