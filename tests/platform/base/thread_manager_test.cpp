#include "platform/base/thread_manager.h"

#include "platform/base/main_queue.h"
#include "platform/base/manual_clock.h"
#include "platform/base/signal.h"

#include <gtest/gtest.h>

#include <stdexcept>

TEST(ThreadManager, TakesAnOperationOfTheSameNameOnlyOnce) {
  ManualClock clock;
  Signal gate;
  int runs = 0;
  class Download : public Operation {
   public:
    Download(const QString& name, Signal gate, int& runs) : Operation(name), gate_(gate), runs_(runs) {}
    void run() override {
      gate_.wait();
      ++runs_;
    }

   private:
    Signal gate_;
    int& runs_;
  };
  OperationQueue& queue = ThreadManager::getInstance().serialOperQueue();
  EXPECT_TRUE(ThreadManager::addOperation(std::make_shared<Download>("a", gate, runs), queue));
  EXPECT_FALSE(ThreadManager::addOperation(std::make_shared<Download>("a", gate, runs), queue));
  EXPECT_TRUE(ThreadManager::addOperation(std::make_shared<Download>("", gate, runs), queue));
  EXPECT_TRUE(ThreadManager::addOperation(std::make_shared<Download>("", gate, runs), queue));
  EXPECT_TRUE(ThreadManager::operationWithName("a", queue));
  gate.set();
  queue.waitUntilFinished();
  EXPECT_EQ(runs, 3);
}

TEST(ThreadManager, CompletesOnMainEvenWhenTheWorkThrows) {
  ManualClock clock;
  bool completed = false;
  ThreadManager::executeInBackgroundWithBlock([] { throw std::runtime_error("broken file"); },
                                              [&] { completed = MainQueue::isMainThread(); });
  clock.settle();
  EXPECT_TRUE(completed);
}
