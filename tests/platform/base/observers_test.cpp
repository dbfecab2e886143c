#include "platform/base/delegate.h"
#include "platform/base/main_queue.h"
#include "platform/base/notification_center.h"

#include <gtest/gtest.h>

#include <thread>

TEST(NotificationCenter, CallsOnMainAtOnceWhenPostedThereElseQueued) {
  int calls = 0;
  bool wasOnMain = false;
  Observation observation = observe("kUpdateGroup", [&](const Notification& notification) {
    wasOnMain = MainQueue::isMainThread();
    calls += notification.object.toInt();
  });
  postNotification("kUpdateGroup", 1);
  EXPECT_EQ(calls, 1);
  std::thread([] { postNotification("kUpdateGroup", 10); }).join();
  EXPECT_EQ(calls, 1);
  MainQueue::shared().runPending();
  EXPECT_EQ(calls, 11);
  EXPECT_TRUE(wasOnMain);
}

TEST(NotificationCenter, NeverCallsAnObserverThatHasGone) {
  int calls = 0;
  auto observation = std::make_unique<Observation>(observe("kDeleteGroup", [&](auto&) { ++calls; }));
  std::thread([] { postNotification("kDeleteGroup"); }).join();
  observation.reset();  // between the post and its delivery
  MainQueue::shared().runPending();
  postNotification("kDeleteGroup");
  EXPECT_EQ(calls, 0);
}

namespace {

struct GreetingDelegate {
  std::function<void(const QString&)> didGreet;
  std::function<bool()> shouldGreet;
};

class Greeter {
 public:
  std::weak_ptr<GreetingDelegate> delegate;
  void greet() {
    if (ask(delegate, &GreetingDelegate::shouldGreet, true)) ask(delegate, &GreetingDelegate::didGreet, "hi");
  }
};

class Screen : public std::enable_shared_from_this<Screen> {
 public:
  static std::shared_ptr<Screen> with(Greeter& greeter) {
    auto screen = std::make_shared<Screen>();
    screen->greeting_.didGreet = [self = screen.get()](const QString& text) { self->heard += text; };
    greeter.delegate = delegateOf(screen.get(), &Screen::greeting_);
    greeter.greet();
    return screen;
  }
  QString heard;

 private:
  GreetingDelegate greeting_;
};

}  // namespace

TEST(Delegate, SetDuringCreationIsCalledAndEndsWithItsOwner) {
  Greeter greeter;
  auto screen = Screen::with(greeter);
  EXPECT_EQ(screen->heard, "hi");
  screen.reset();
  greeter.greet();
  EXPECT_TRUE(greeter.delegate.expired());
}
