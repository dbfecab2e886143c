#pragma once

#include "platform/base/queue.h"

#include <atomic>
#include <deque>
#include <mutex>
#include <QString>
#include <thread>

// Where a session does its work: one block at a time, in the order in which they came. A thread of its own
// runs them and reads the session's socket in between. A caller that finds nothing going on may run its own
// block itself, so that a request leaves without waking anybody.
class SessionThread final : public Queue {
 public:
  explicit SessionThread(const QString& name);
  // Runs what is queued and ends.
  ~SessionThread() override;

  void async(Block block) override;
  // Runs the block at once, here, when it is its turn; else it is queued.
  void perform(Block block);
  // Returns when the block has ended.
  void sync(const Block& block);
  // Whether the calling thread is running a block.
  bool isCurrent() const { return runner_ == std::this_thread::get_id(); }

  // Reads, and answers whether there was something to read.
  using Reader = std::function<bool()>;
  // Calls `read` as a block whenever the file may have something; -1 ends it. Only from a block.
  void watch(int file, Reader read);

 private:
  // Stands for the right to run a block.
  class Turn;

  void serve();
  bool runNext();
  bool readNext();
  // Answers whether the file has something.
  bool waitForWork();
  void wake() const;

  const int waker_;
  std::mutex turn_;  // held while a block runs
  std::atomic<std::thread::id> runner_{};
  Reader read_;  // belongs to whoever has the turn

  std::mutex mutex_;  // guards the next group
  std::deque<Block> blocks_;
  int file_ = -1;
  bool isWaiting_ = false;
  bool isEnding_ = false;

  std::thread thread_;
};
