#include "transfer/engine/waiting_list.h"

#include "platform/base/clock.h"

#include <algorithm>

namespace {

constexpr int kMostOperations = 5;
constexpr double kScanEvery = 1;

// A server that can't give a file yet is asked six times more. Tried more often is a broken connection, since
// its server is mostly being started anew, and what comes with a new message, since its sender may still be
// busy with larger files. Both may take minutes.
double pauseAfter(int tries) {
  constexpr int kQuickTries = 6;
  constexpr double kShort = 2, kLong = 10, kLongest = 40;
  return tries <= kQuickTries ? kShort : std::min(kLong * (tries - kQuickTries), kLongest);
}

WaitingList::File firstOf(const QList<WaitingList::File>& files, const WaitingList::Match& match) {
  const auto found = std::ranges::find_if(files, [&](const auto& file) { return match(*file); });
  return found == files.end() ? nullptr : *found;
}

WaitingList::Match equalTo(const TransferFile& file) {
  return [&file](const TransferFile& other) { return other.isEqual(file); };
}

}  // namespace

WaitingList::Match WaitingList::withId(qint64 fileId) {
  return [fileId](const TransferFile& file) { return file.fileId() == fileId; };
}

void WaitingList::push(const File& file, const std::function<void()>& willAdd) {
  std::lock_guard lock(mutex_);
  const bool isMoving = std::ranges::any_of(workers_, [&](const Worker& worker) {
    return worker.file && !worker.isEnding && !worker.operation->isCancelled() && worker.file->isEqual(*file);
  });
  if (isMoving) return;
  for (QList<File>* files : {&retryList_, &postponedList_})
    files->removeIf([&](const File& waiting) { return waiting->isEqual(*file); });
  if (firstOf(list_, equalTo(*file))) return hire(1);
  if (willAdd) willAdd();
  list_.append(file);
  hire(kMostOperations);
}

WaitingList::File WaitingList::pop() {
  std::lock_guard lock(mutex_);
  return list_.isEmpty() ? nullptr : list_.takeFirst();
}

void WaitingList::retry(const File& file) {
  std::lock_guard lock(mutex_);
  if (!firstOf(retryList_, equalTo(*file))) retryList_.append(file);
  if (!timer_.isRunning()) timer_ = Timer::repeating(kScanEvery, [this] { scan(); });
}

void WaitingList::scan() {
  std::lock_guard lock(mutex_);
  if (retryList_.isEmpty()) return timer_.stop();
  const double now = Clock::shared().uptime();
  for (const File& file : std::exchange(retryList_, {})) {
    if (now - file->lastTryDate >= pauseAfter(file->tryCount)) {
      push(file);
    } else {
      retryList_.append(file);
    }
  }
}

bool WaitingList::isEmpty() const {
  std::lock_guard lock(mutex_);
  return list_.isEmpty();
}

WaitingList::File WaitingList::find(const Match& match) const {
  std::lock_guard lock(mutex_);
  for (const Worker& worker : workers_) {
    if (worker.file && !worker.isEnding && match(*worker.file)) return worker.file;
  }
  for (const QList<File>* files : {&list_, &retryList_, &postponedList_}) {
    if (const File waiting = firstOf(*files, match)) return waiting;
  }
  return nullptr;
}

void WaitingList::withdraw(const File& file) {
  std::lock_guard lock(mutex_);
  if (file->tryCount == 0) list_.removeOne(file);
}

void WaitingList::postpone(const File& file) {
  std::lock_guard lock(mutex_);
  for (const Worker& worker : workers_) {
    if (worker.file != file || worker.isEnding || worker.operation->isCancelled()) continue;
    worker.operation->cancel();
    postponedList_.append(file);
  }
}

std::shared_ptr<Operation> WaitingList::remove(const Match& match) {
  std::lock_guard lock(mutex_);
  for (QList<File>* files : {&list_, &retryList_, &postponedList_})
    files->removeIf([&](const File& file) { return match(*file); });
  std::shared_ptr<Operation> cancelled;
  for (const Worker& worker : workers_) {
    if (!worker.file || !match(*worker.file)) continue;
    cancelled = worker.operation;
    cancelled->cancel();
  }
  return cancelled;
}

QList<WaitingList::File> WaitingList::clear(const std::function<void(TransferFile&)>& willCancel) {
  std::lock_guard lock(mutex_);
  for (const Worker& worker : workers_) {
    if (worker.file && willCancel) willCancel(*worker.file);
  }
  queue_.cancelAll();
  return std::exchange(list_, {}) + std::exchange(retryList_, {}) + std::exchange(postponedList_, {});
}

WaitingList::File WaitingList::take(const Operation& operation) {
  std::unique_lock lock(mutex_);
  Worker& own = workerOf(operation);
  own.released.set();
  const File file = operation.isCancelled() ? nullptr : next(own);
  if (!file) {
    std::erase_if(workers_, [&](const Worker& worker) { return worker.operation.get() == &operation; });
    if (!list_.isEmpty()) hire(kMostOperations);
    if (!postponedList_.isEmpty()) hire(1);
    return nullptr;
  }
  // A try that is just ending still writes to the file and its state.
  std::vector<Signal> earlier;
  for (const Worker& worker : workers_) {
    if (worker.file && worker.file->isEqual(*file)) earlier.push_back(worker.released);
  }
  own = {.operation = own.operation, .file = file};
  lock.unlock();
  for (const Signal& released : earlier) released.wait();
  return file;
}

void WaitingList::willEnd(const Operation& operation) {
  std::lock_guard lock(mutex_);
  workerOf(operation).isEnding = true;
}

bool WaitingList::handBack(const Operation& operation) {
  std::lock_guard lock(mutex_);
  if (operation.isCancelled()) return false;
  Worker& own = workerOf(operation);
  own.isEnding = true;
  ++own.file->tryCount;
  own.file->lastTryDate = Clock::shared().uptime();
  retry(own.file);
  return true;
}

WaitingList::File WaitingList::next(const Worker& own) {
  if (const File file = pop()) return file;
  const bool isAlone = std::ranges::none_of(workers_, [&](const Worker& worker) {
    return &worker != &own && worker.file && !worker.operation->isCancelled();
  });
  return isAlone && !postponedList_.isEmpty() ? postponedList_.takeFirst() : nullptr;
}

WaitingList::Worker& WaitingList::workerOf(const Operation& operation) {
  return *std::ranges::find(workers_, &operation,
                            [](const Worker& worker) { return worker.operation.get(); });
}

void WaitingList::hire(int most) {
  // One that was cancelled before its turn has never asked for a file.
  std::erase_if(workers_, [](const Worker& worker) { return worker.operation->isFinished(); });
  const auto atWork =
      std::ranges::count_if(workers_, [](const Worker& worker) { return !worker.operation->isCancelled(); });
  if (atWork >= most) return;
  workers_.push_back({.operation = makeOperation_(*this)});
  queue_.add(workers_.back().operation);
}
