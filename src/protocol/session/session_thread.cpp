#include "protocol/session/session_thread.h"

#include "platform/base/signal.h"
#include "platform/base/work_count.h"

#include <poll.h>
#include <pthread.h>
#include <sys/eventfd.h>
#include <unistd.h>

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

void SessionThread::sync(const Block& block) {
  if (isCurrent()) return block();
  Signal done;
  async([&block, done] {
    block();
    done.set();
  });
  done.wait();
}

void SessionThread::watch(int file, Block readable) {
  file_ = file;
  readable_ = std::move(readable);
}

void SessionThread::wake() const { ::eventfd_write(waker_, 1); }

void SessionThread::serve() {
  for (;;) {
    while (runNext()) {
    }
    {
      std::lock_guard lock(mutex_);
      if (!blocks_.empty()) continue;
      if (isEnding_) return;
      isWaiting_ = true;
    }
    waitForWork();
  }
}

bool SessionThread::runNext() {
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

void SessionThread::waitForWork() {
  pollfd files[] = {{waker_, POLLIN, 0}, {file_, POLLIN, 0}};
  ::poll(files, 2, -1);
  if (files[0].revents) {
    eventfd_t count = 0;
    ::eventfd_read(waker_, &count);
  }
  if (files[1].revents) readable_();
}
