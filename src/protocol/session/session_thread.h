#pragma once

#include "platform/base/queue.h"

#include <deque>
#include <mutex>
#include <QString>
#include <thread>

// The thread of one session: runs blocks in the order in which they came and reads the session's socket in
// between, so that an acknowledgement wakes nobody else before the next packet leaves.
class SessionThread final : public Queue {
 public:
  explicit SessionThread(const QString& name);
  // Runs what is queued and ends.
  ~SessionThread() override;

  void async(Block block) override;
  // Waits for the block's turn and its end; runs it at once when called on the thread itself.
  void sync(const Block& block);
  bool isCurrent() const { return std::this_thread::get_id() == thread_.get_id(); }

  // Calls `readable` on this thread whenever the file can be read; -1 ends it. Only from a block of the
  // thread.
  void watch(int file, Block readable);

 private:
  void serve();
  bool runNext();
  void waitForWork();
  void wake() const;

  const int waker_;
  std::mutex mutex_;
  std::deque<Block> blocks_;
  bool isWaiting_ = false;
  bool isEnding_ = false;

  int file_ = -1;
  Block readable_;
  std::thread thread_;
};
