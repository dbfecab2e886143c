#include "protocol/session/engine/session_thread.h"

#include "platform/base/main_queue.h"
#include "platform/base/signal.h"
#include "platform/base/work_count.h"

#include <linux/sched.h>
#include <pthread.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <system_error>

namespace {

// The system's own record; its C library has no name for it yet.
struct Scheduling {
  quint32 size, policy;
  quint64 flags;
  qint32 nice;
  quint32 priority;
  quint64 slice, deadline, period;  // nanoseconds
};

// Whoever runs for moments only, and asks for no more, is let run at once, however busy the computer is. The
// threads that this one starts do longer work.
void askForShortSlices() {
  Scheduling own{};
  if (::syscall(SYS_sched_getattr, 0, &own, sizeof(own), 0) != 0) return;
  own.slice = 100'000;  // the least
  own.flags |= SCHED_FLAG_RESET_ON_FORK;
  ::syscall(SYS_sched_setattr, 0, &own, 0);
}

}  // namespace

class SessionThread::Turn {
 public:
  explicit Turn(SessionThread& thread) : thread_(thread), lock_(thread.turn_) { begin(); }
  Turn(SessionThread& thread, std::try_to_lock_t) : thread_(thread), lock_(thread.turn_, std::try_to_lock) {
    if (!lock_) return;
    // Whatever was queued earlier comes first.
    std::lock_guard guard(thread_.mutex_);
    if (thread_.blocks_.empty()) {
      begin();
    } else {
      lock_.unlock();
    }
  }
  ~Turn() {
    if (!lock_) return;
    const std::vector<Block> late = std::exchange(thread_.late_, {});
    setRunner({});
    lock_.unlock();
    for (const Block& block : late) block();
  }
  explicit operator bool() const { return lock_.owns_lock(); }

 private:
  void begin() { setRunner(std::this_thread::get_id()); }
  // A thread only asks whether it is the one itself.
  void setRunner(std::thread::id runner) { thread_.runner_.store(runner, std::memory_order_relaxed); }

  SessionThread& thread_;
  std::unique_lock<std::mutex> lock_;
};

SessionThread::SessionThread(const QString& name)
    : name_(name.toUtf8().left(15)), worker_(start([this] { serve(nullptr); })) {}

SessionThread::~SessionThread() {
  {
    std::lock_guard lock(mutex_);
    isEnding_ = true;
    for (Listener& listener : listeners_) listener.source->stop();
  }
  changed_.notify_one();
  worker_.join();
}

std::thread SessionThread::start(std::function<void()> work) const {
  std::thread thread([work = std::move(work)] {
    askForShortSlices();
    work();
  });
  pthread_setname_np(thread.native_handle(), name_.constData());
  return thread;
}

void SessionThread::async(Block block) {
  WorkCount::begin();
  bool isAsleep = false;
  {
    std::lock_guard lock(mutex_);
    blocks_.push_back(std::move(block));
    isAsleep = awake_ == 0;
  }
  if (isAsleep) changed_.notify_one();
}

bool SessionThread::performNow(const Block& block) {
  if (isCurrent()) {
    block();
    return true;
  }
  const Turn turn(*this, std::try_to_lock);
  if (turn) block();
  return bool(turn);
}

void SessionThread::perform(Block block) {
  if (!performNow(block)) async(std::move(block));
}

void SessionThread::sync(const Block& block) {
  Signal done;
  perform([&block, done] {
    block();
    done.set();
  });
  if (!done.isSet()) done.wait();
}

bool SessionThread::listen(std::shared_ptr<Source> source) {
  std::lock_guard lock(mutex_);
  if (isEnding_) source->stop();
  const auto listener = listeners_.insert(listeners_.end(), {std::move(source)});
  try {
    listener->thread = start([this, listener] {
      serve(listener->source.get());
      async([this, listener] { leave(listener); });
    });
    return true;
  } catch (const std::system_error&) {
    listeners_.erase(listener);
    return false;
  }
}

void SessionThread::leave(std::list<Listener>::iterator listener) {
  listener->thread.join();
  {
    std::lock_guard lock(mutex_);
    listeners_.erase(listener);
  }
  changed_.notify_one();  // the worker is the last to go
}

void SessionThread::serve(Source* source) {
  std::unique_lock lock(mutex_);
  const auto unlocked = [&](const auto& work) {
    lock.unlock();
    work();
    lock.lock();
  };
  bool hasCome = false, hasStopped = false;
  for (++awake_;;) {
    if (!blocks_.empty()) {
      unlocked([&] { runNext(); });
    } else if (hasCome) {
      unlocked([&] { take(*source); });
      hasCome = false;
    } else if (source ? hasStopped : isEnding_ && listeners_.empty()) {
      break;
    } else {
      --awake_;
      if (source) {
        unlocked([&] { hasCome = source->wait(); });
        hasStopped = !hasCome;
      } else {
        changed_.wait(lock);
      }
      ++awake_;
    }
  }
  --awake_;
}

void SessionThread::runNext() {
  {
    Turn turn(*this);
    Block block;
    {
      std::lock_guard lock(mutex_);
      if (blocks_.empty()) return;  // another thread has run it
      block = std::move(blocks_.front());
      blocks_.pop_front();
    }
    block();
  }
  WorkCount::end();
}

// The main thread may want to go on with the session as soon as it hears of the packet.
void SessionThread::take(Source& source) {
  const MainQueue::LateWake late;
  Turn turn(*this);
  source.take();
}
