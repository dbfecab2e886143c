#include "platform/base/main_queue.h"
#include "platform/base/manual_clock.h"
#include "platform/base/operation_queue.h"
#include "platform/base/signal.h"
#include "platform/base/timer.h"

#include <gtest/gtest.h>

#include <QEventLoop>
#include <QTimer>
#include <thread>

TEST(MainQueue, RunsTenThousandBlocksOfEightThreadsInTheOrderOfEachThread) {
  std::vector<std::vector<int>> seen(8);
  std::vector<std::thread> threads;
  for (int t = 0; t < 8; ++t) {
    threads.emplace_back([&, t] {
      for (int i = 0; i < 1250; ++i) runOnMain([&, t, i] { seen[t].push_back(i); });
    });
  }
  for (auto& thread : threads) thread.join();
  MainQueue::shared().runPending();
  for (auto& numbers : seen) {
    ASSERT_EQ(numbers.size(), 1250u);
    EXPECT_TRUE(std::is_sorted(numbers.begin(), numbers.end()));
  }
}

TEST(MainQueue, NeverRunsABlockInsideTheCallThatQueuesIt) {
  bool ran = false;
  runOnMain([&] { ran = true; });
  EXPECT_FALSE(ran);
  MainQueue::shared().runPending();
  EXPECT_TRUE(ran);
}

TEST(MainQueue, ServesAWorkerThatWaitsForMainWhileMainWaitsForIt) {
  SerialQueue worker("worker");
  bool laterRan = false;
  bool askedOnMain = false;
  runOnMain([&] { laterRan = true; });
  worker.sync([&] { runOnMainAndWait([&] { askedOnMain = MainQueue::isMainThread(); }); });
  EXPECT_TRUE(askedOnMain);
  EXPECT_FALSE(laterRan) << "only awaited blocks may overtake";
  MainQueue::shared().runPending();
}

// With an event loop, which only a wake-up stirs.
TEST(MainQueue, IsWokenByWhoHoldsThatBackAtTheEndAndBeforeItWaits) {
  const Signal didRun;
  bool ranLast = false;
  QEventLoop loop;
  std::thread worker([&] {
    const MainQueue::LateWake late;
    runOnMain([&] { didRun.set(); });
    didRun.wait();
    runOnMain([&] {
      ranLast = true;
      loop.quit();
    });
  });
  QTimer::singleShot(10000, &loop, &QEventLoop::quit);
  loop.exec();
  EXPECT_TRUE(ranLast);
  MainQueue::shared().runPending();
  worker.join();
}

TEST(OperationQueue, RunsAsManyAtATimeAsItsWidthAndSkipsCancelledOnes) {
  OperationQueue queue("files", 3);
  std::atomic<int> now{0}, most{0}, done{0};
  Signal gate;
  for (int i = 0; i < 12; ++i) {
    queue.add(QString::number(i), [&](const Operation&) {
      most = std::max<int>(most, ++now);
      gate.wait();
      --now;
      ++done;
    });
  }
  queue.operationNamed("11")->cancel();
  EXPECT_EQ(queue.operationCount(), 12);
  gate.set();
  queue.waitUntilFinished();
  EXPECT_LE(most, 3);
  EXPECT_EQ(done, 11);
}

TEST(Timer, FiresBySimulatedTime) {
  ManualClock clock;
  std::vector<double> at;
  auto note = [&] { at.push_back(clock.uptime()); };
  Timer late = Timer::once(17, note);
  Timer beat = Timer::repeating(6, note);
  Timer never = Timer::once(1, note);
  never.stop();
  clock.advance(18.5);
  EXPECT_EQ(at, (std::vector<double>{6, 12, 17, 18}));
  EXPECT_FALSE(late.isRunning());
  beat = {};
  clock.advance(100);
  EXPECT_EQ(at.size(), 4u);
}

TEST(Timer, FiresOnAWorkerAndEndsATimedWait) {
  ManualClock clock;
  SerialQueue worker("worker");
  bool wasSet = true;
  double woke = 0;
  worker.async([&] {
    wasSet = Signal().wait(2.5);
    woke = clock.uptime();
  });
  clock.advance(10);
  EXPECT_FALSE(wasSet);
  EXPECT_EQ(woke, 2.5);
}

TEST(Signal, SetBeforeTheTimeOutEndsAWaitOnRealTime) {
  SerialQueue worker("worker");
  Signal signal;
  worker.async([signal] { signal.set(); });
  EXPECT_TRUE(signal.wait(30));
}

TEST(StoppedTimer, LetsGoOfItsBlockAtOnceWhichMayStartAnother) {
  ManualClock clock;
  bool hasFollowed = false;
  std::shared_ptr<void> screen(nullptr, [&](void*) { runAfter(1, [&] { hasFollowed = true; }); });
  Timer timer = Timer::once(100, [screen = std::move(screen)] {});
  timer.stop();
  clock.advance(2);
  EXPECT_TRUE(hasFollowed);
}
