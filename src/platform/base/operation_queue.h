#pragma once

#include "platform/base/queue.h"
#include "platform/base/signal.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <QString>
#include <thread>
#include <vector>

// One piece of work on an operation queue. Subclasses do it in run(), look at isCancelled() where they can
// stop, and may override cancel() to wake whatever they wait for.
class Operation {
 public:
  explicit Operation(QString name = {}) : name_(std::move(name)) {}
  virtual ~Operation() = default;

  QString name() const;
  // Any thread. A waiting operation is not run any more; a running one ends when it notices.
  virtual void cancel() { isCancelled_ = true; }
  bool isCancelled() const { return isCancelled_; }
  bool isFinished() const { return finished_.isSet(); }
  void waitUntilFinished() const { finished_.wait(); }

 protected:
  virtual void run() = 0;
  // For one that works off several things after each other.
  void setName(const QString& name);

 private:
  friend class OperationQueue;
  mutable std::mutex nameMutex_;
  QString name_;
  std::atomic<bool> isCancelled_{false};
  Signal finished_;
};

// Runs operations in the order they came, as many at a time as its width. Its threads start when they are
// first needed.
class OperationQueue : public Queue {
 public:
  OperationQueue(const QString& name, int width);
  // Runs what is queued and ends.
  ~OperationQueue() override;

  void add(std::shared_ptr<Operation> operation);
  // A closure as an operation; it gets the operation to ask whether it was cancelled.
  std::shared_ptr<Operation> add(const QString& name, std::function<void(const Operation&)> work);
  void async(Block block) override;

  // The waiting and the running ones, oldest first.
  std::vector<std::shared_ptr<Operation>> operations() const;
  std::shared_ptr<Operation> operationNamed(const QString& name) const;
  int operationCount() const;
  void cancelAll();
  void waitUntilFinished();
  // Whether the calling thread is one of this queue's.
  bool isCurrent() const;

 private:
  void startThread();
  void serve();

  const QString name_;
  const int width_;
  mutable std::mutex mutex_;
  std::condition_variable changed_;
  std::deque<std::shared_ptr<Operation>> waiting_;
  std::vector<std::shared_ptr<Operation>> running_;
  std::vector<std::thread> threads_;
  int idleThreads_ = 0;
  bool isEnding_ = false;
};

// One block after the other, on a thread of its own.
class SerialQueue final : public Queue {
 public:
  explicit SerialQueue(const QString& name) : queue_(name, 1) {}

  void async(Block block) override { queue_.async(std::move(block)); }
  // Waits for the block's turn and its end; runs it at once when called on the queue itself.
  void sync(const Block& block);
  // Waits for what has been queued before.
  void finish() {
    if (!isCurrent()) queue_.waitUntilFinished();
  }
  bool isCurrent() const { return queue_.isCurrent(); }

 private:
  OperationQueue queue_;
};
