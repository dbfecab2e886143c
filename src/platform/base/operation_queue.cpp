#include "platform/base/operation_queue.h"

#include "platform/base/work_count.h"

#include <pthread.h>
#include <algorithm>
#include <system_error>

namespace {

thread_local const OperationQueue* currentQueue = nullptr;

class BlockOperation final : public Operation {
 public:
  BlockOperation(const QString& name, std::function<void(const Operation&)> work)
      : Operation(name), work_(std::move(work)) {}

 protected:
  void run() override {
    work_(*this);
    work_ = nullptr;  // what the closure holds goes with the work, not with the last one who looks at the
                      // operation
  }

 private:
  std::function<void(const Operation&)> work_;
};

}  // namespace

QString Operation::name() const {
  std::lock_guard lock(nameMutex_);
  return name_;
}

void Operation::setName(const QString& name) {
  std::lock_guard lock(nameMutex_);
  name_ = name;
}

OperationQueue::OperationQueue(const QString& name, int width) : name_(name), width_(width) {}

OperationQueue::~OperationQueue() {
  {
    std::lock_guard lock(mutex_);
    isEnding_ = true;
  }
  changed_.notify_all();
  for (std::thread& thread : threads_) thread.join();
}

void OperationQueue::add(std::shared_ptr<Operation> operation) {
  std::lock_guard lock(mutex_);
  waiting_.push_back(std::move(operation));
  // One that waits for a thread is no work yet: those before it may wait for time to pass.
  if (int(running_.size() + waiting_.size()) <= width_) WorkCount::begin();
  if (idleThreads_ < int(waiting_.size()) && int(threads_.size()) < width_) startThread();
  changed_.notify_one();
}

void OperationQueue::startThread() {
  try {
    threads_.emplace_back([this] { serve(); });
  } catch (const std::system_error&) {
    if (threads_.empty()) throw;
    return;  // the system has none left, and those that there are do the work
  }
  pthread_setname_np(threads_.back().native_handle(), name_.toUtf8().left(15).constData());
}

std::shared_ptr<Operation> OperationQueue::add(const QString& name,
                                               std::function<void(const Operation&)> work) {
  auto operation = std::make_shared<BlockOperation>(name, std::move(work));
  add(operation);
  return operation;
}

void OperationQueue::async(Block block) {
  add({}, [block = std::move(block)](const Operation&) { block(); });
}

std::vector<std::shared_ptr<Operation>> OperationQueue::operations() const {
  std::lock_guard lock(mutex_);
  auto all = running_;
  all.insert(all.end(), waiting_.begin(), waiting_.end());
  return all;
}

std::shared_ptr<Operation> OperationQueue::operationNamed(const QString& name) const {
  std::shared_ptr<Operation> found;
  for (auto& operation : operations()) {
    if (operation->name() == name && (!found || found->isCancelled())) found = operation;
  }
  return found;
}

int OperationQueue::operationCount() const {
  std::lock_guard lock(mutex_);
  return int(running_.size() + waiting_.size());
}

void OperationQueue::cancelAll() {
  for (auto& operation : operations()) operation->cancel();
}

void OperationQueue::waitUntilFinished() {
  for (auto& operation : operations()) operation->waitUntilFinished();
}

bool OperationQueue::isCurrent() const { return currentQueue == this; }

void OperationQueue::serve() {
  currentQueue = this;
  std::unique_lock lock(mutex_);
  for (;;) {
    ++idleThreads_;
    changed_.wait(lock, [&] { return isEnding_ || !waiting_.empty(); });
    --idleThreads_;
    if (waiting_.empty()) return;
    auto operation = std::move(waiting_.front());
    waiting_.pop_front();
    running_.push_back(operation);
    lock.unlock();
    if (!operation->isCancelled()) operation->run();
    lock.lock();
    std::erase(running_, operation);
    const bool hasHeir = int(running_.size() + waiting_.size()) >= width_;
    lock.unlock();
    operation->finished_.set();
    operation.reset();
    if (!hasHeir) WorkCount::end();
    lock.lock();
  }
}

void SerialQueue::sync(const Block& block) {
  if (isCurrent()) return block();
  Signal done;
  async([&block, done] {
    block();
    done.set();
  });
  done.wait();
}
