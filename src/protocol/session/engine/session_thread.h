#pragma once

#include "platform/base/queue.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <list>
#include <memory>
#include <mutex>
#include <QString>
#include <thread>
#include <vector>

// Where a session does its work: one block at a time, in the order in which they came. It has a thread for
// that, and one more for each socket, which waits there and shares the work when a packet has come. A caller
// that finds nothing going on may run its own block itself, so that a request leaves without waking anybody.
class SessionThread final : public Queue {
 public:
  explicit SessionThread(const QString& name);
  // Runs what is queued and ends.
  ~SessionThread() override;

  void async(Block block) override;
  // Runs the block at once, here, when it is its turn; else it is queued.
  void perform(Block block);
  // Answers false when it isn't its turn.
  bool performNow(const Block& block);
  // Returns when the block has ended.
  void sync(const Block& block);
  // In a block. The other one runs right after it on the same thread, when the next may already begin: for
  // what wakes others, who then want the session. It must not wait for a block itself.
  void runAfterwards(Block block) { late_.push_back(std::move(block)); }
  // Whether the calling thread is running a block.
  bool isCurrent() const { return runner_.load(std::memory_order_relaxed) == std::this_thread::get_id(); }

  // What packets come from.
  class Source {
   public:
    virtual ~Source() = default;
    // Waits until something has come; false once it has been stopped. Not in a block.
    virtual bool wait() = 0;
    // Passes on what has come. In a block.
    virtual void take() = 0;
    // For good. Any thread.
    virtual void stop() = 0;
  };
  // Hears it until it is stopped. False if the system has no thread left for that. In a block.
  bool listen(std::shared_ptr<Source> source);

 private:
  // Stands for the right to run a block.
  class Turn;

  struct Listener {
    std::shared_ptr<Source> source;
    std::thread thread = {};
  };

  std::thread start(std::function<void()> work) const;
  // Without a source it waits for blocks alone.
  void serve(Source* source);
  void leave(std::list<Listener>::iterator listener);
  void runNext();
  void take(Source& source);

  const QByteArray name_;
  std::mutex turn_;          // held while a block runs
  std::vector<Block> late_;  // belongs to the running block
  std::atomic<std::thread::id> runner_{};

  std::mutex mutex_;  // guards the next group
  std::condition_variable changed_;
  std::deque<Block> blocks_;
  std::list<Listener> listeners_;
  int awake_ = 0;  // of the own threads; each looks into the queue before it waits
  bool isEnding_ = false;

  std::thread worker_;
};
