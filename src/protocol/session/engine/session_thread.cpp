#include "protocol/session/engine/session_thread.h"

#include "platform/base/signal.h"
#include "platform/base/work_count.h"

#include <poll.h>
#include <pthread.h>
#include <sys/eventfd.h>
#include <unistd.h>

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
    if (lock_) thread_.runner_ = std::thread::id();
  }
  explicit operator bool() const { return lock_.owns_lock(); }

 private:
  void begin() { thread_.runner_ = std::this_thread::get_id(); }

  SessionThread& thread_;
  std::unique_lock<std::mutex> lock_;
};

SessionThread::SessionThread(const QString& name) : waker_(::eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
  thread_ = std::thread([this] { serve(); });
  pthread_setname_np(thread_.native_handle(), name.toUtf8().left(15).constData());
}

SessionThread::~SessionThread() {
  {
    std::lock_guard lock(mutex_);
    isEnding_ = true;
  }
  wake();
  thread_.join();
  ::close(waker_);
}

void SessionThread::async(Block block) {
  WorkCount::begin();
  bool isAsleep = false;
  {
    std::lock_guard lock(mutex_);
    blocks_.push_back(std::move(block));
    isAsleep = std::exchange(isWaiting_, false);
  }
  if (isAsleep) wake();
}

void SessionThread::perform(Block block) {
  if (isCurrent()) return block();
  if (Turn turn(*this, std::try_to_lock); turn) return block();
  async(std::move(block));
}

void SessionThread::sync(const Block& block) {
  Signal done;
  perform([&block, done] {
    block();
    done.set();
  });
  if (!done.isSet()) done.wait();
}

void SessionThread::watch(int file, Reader read) {
  read_ = std::move(read);
  {
    std::lock_guard lock(mutex_);
    file_ = file;
  }
  if (std::this_thread::get_id() != thread_.get_id()) wake();
}

void SessionThread::wake() const { ::eventfd_write(waker_, 1); }

void SessionThread::serve() {
  // Packets come in bursts, and a near server has answered by now: where there was one, the next is often
  // there, too, and looking for it is cheaper than waiting.
  bool mayRead = false;
  for (;;) {
    while (runNext()) {
    }
    {
      std::lock_guard lock(mutex_);
      if (!blocks_.empty()) continue;
      if (isEnding_) return;
      isWaiting_ = !mayRead;
    }
    mayRead = mayRead ? readNext() : waitForWork();
  }
}

bool SessionThread::runNext() {
  Turn turn(*this);
  Block block;
  {
    std::lock_guard lock(mutex_);
    if (blocks_.empty()) return false;
    block = std::move(blocks_.front());
    blocks_.pop_front();
  }
  block();
  block = nullptr;
  WorkCount::end();
  return true;
}

bool SessionThread::readNext() {
  Turn turn(*this);
  // Another socket may stand there by now; reading one that has nothing to say does no harm. And one that
  // answers may take another's place meanwhile.
  const Reader read = read_;
  return read && read();
}

bool SessionThread::waitForWork() {
  pollfd files[] = {{waker_, POLLIN, 0}, {-1, POLLIN, 0}};
  {
    std::lock_guard lock(mutex_);
    files[1].fd = file_;
  }
  ::poll(files, 2, -1);
  {
    std::lock_guard lock(mutex_);
    isWaiting_ = false;
  }
  if (files[0].revents) {
    eventfd_t count = 0;
    ::eventfd_read(waker_, &count);
  }
  return files[1].revents;
}
