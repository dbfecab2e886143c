#include "platform/base/delegate.h"
#include "platform/views/controls/control.h"
#include "platform/views/touches/long_press_gesture_recognizer.h"
#include "platform/views/touches/pan_gesture_recognizer.h"
#include "platform/views/touches/pinch_gesture_recognizer.h"
#include "platform/views/touches/rotation_gesture_recognizer.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/window_stack.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>
#include <QtMath>

namespace {

// Writes down what reaches it.
class Diary final : public View {
 public:
  using View::View;
  QStringList entries;
  double delay = 0;
  void touchesBegan(Touch&) override { entries << "began"; }
  void touchesMoved(Touch&) override { entries << "moved"; }
  void touchesEnded(Touch&) override { entries << "ended"; }
  void touchesCancelled(Touch&) override { entries << "cancelled"; }
};

// Holds back touches for a moment, as lists do.
class Patient final : public View {
 public:
  using View::View;
  double touchDelay() const override { return 0.15; }
};

struct TouchesTest : testing::Test {
  ScreenDriver phone;
  std::shared_ptr<View> outer = std::make_shared<Patient>(QRectF(0, 0, 320, 500));
  std::shared_ptr<Diary> inner = std::make_shared<Diary>(QRectF(0, 0, 320, 100));
  QStringList log;
  GestureDelegate rules;
  std::shared_ptr<GestureDelegate> delegate{&rules, [](GestureDelegate*) {}};

  TouchesTest() {
    outer->addSubview(inner);
    phone.show(outer);
  }

  template <class T>
  std::shared_ptr<T> add(View& view, const QString& name) {
    auto recognizer = std::make_shared<T>();
    recognizer->addAction([this, name](GestureRecognizer& from) {
      static const char* const states[] = {"", " began", "", " ended", " cancelled", " failed"};
      if (from.state() != GestureRecognizer::kChanged) log << name + states[from.state()];
    });
    view.addGestureRecognizer(recognizer);
    return recognizer;
  }
};

TEST_F(TouchesTest, ATouchKeepsItsViewWhateverIsLaidOverIt) {
  phone.press({10, 10});
  phone.advance(0.2);
  const auto mask = std::make_shared<View>(QRectF(0, 0, 320, 568));
  phone.show(mask);
  phone.move({200, 400});
  phone.release();
  EXPECT_EQ(inner->entries, QStringList({"began", "moved", "ended"}));
}

TEST_F(TouchesTest, AQuickSwipeNeverReachesTheViewAndASlowOneIsCancelled) {
  add<PanGestureRecognizer>(*outer, "pan");
  phone.drag({10, 10}, {10, 90}, 0.1);
  EXPECT_TRUE(inner->entries.isEmpty());
  phone.press({10, 10});
  phone.advance(0.2);
  phone.move({10, 40});
  phone.release();
  EXPECT_EQ(inner->entries, QStringList({"began", "cancelled"}));
  inner->entries.clear();
  phone.tap({10, 10});  // shorter than the delay
  EXPECT_EQ(inner->entries, QStringList({"began", "ended"}));
  EXPECT_EQ(log, QStringList({"pan began", "pan ended", "pan began", "pan ended"}));
}

TEST_F(TouchesTest, OfTwoDragsTheOneWhoseDirectionFitsWins) {
  const auto across = add<PanGestureRecognizer>(*inner, "across");
  const auto down = add<PanGestureRecognizer>(*outer, "down");
  rules.shouldBegin = [&](GestureRecognizer& recognizer) {
    const QPointF way = static_cast<PanGestureRecognizer&>(recognizer).translation();
    return (std::abs(way.x()) > std::abs(way.y())) == (&recognizer == across.get());
  };
  across->delegate = down->delegate = delegate;
  phone.drag({10, 10}, {100, 20});
  EXPECT_EQ(log, QStringList({"across began", "across ended"}));
  log.clear();
  phone.drag({10, 10}, {20, 90});
  EXPECT_EQ(log, QStringList({"down began", "down ended"}));
  log.clear();
  rules = {};
  rules.shouldRecognizeSimultaneously = [](auto&, auto&) { return true; };
  phone.drag({10, 10}, {100, 90});
  EXPECT_EQ(log, QStringList({"across began", "down began", "across ended", "down ended"}));
}

TEST_F(TouchesTest, ADragReportsWayAndSpeedInTheViewsOwnCoordinates) {
  const auto pan = add<PanGestureRecognizer>(*inner, "pan");
  QPointF way, speed;
  pan->addAction([&](GestureRecognizer&) {
    way = pan->translation();
    speed = pan->velocity();
  });
  inner->setTransform(QTransform::fromScale(0.5, 0.5));
  phone.drag({100, 50}, {160, 50}, 0.2);
  EXPECT_NEAR(way.x(), 120, 1e-6);
  EXPECT_NEAR(speed.x(), 600, 60);
  phone.press({100, 50});
  phone.move({160, 50});
  phone.advance(0.5);
  phone.release();  // after a rest there is no swing left
  EXPECT_NEAR(speed.x(), 0, 1e-6);
}

TEST_F(TouchesTest, ATapWaitsForTheDoubleTapToFail) {
  const auto single = add<TapGestureRecognizer>(*inner, "single");
  const auto twice = add<TapGestureRecognizer>(*inner, "double");
  twice->numberOfTapsRequired = 2;
  single->requireToFail(twice);
  phone.tap({10, 10});
  EXPECT_TRUE(log.isEmpty());
  phone.advance(0.4);
  EXPECT_EQ(log, QStringList("single ended"));
  log.clear();
  phone.doubleTap({10, 10});
  phone.advance(1);
  EXPECT_EQ(log, QStringList("double ended"));
  log.clear();
  phone.doubleTap({10, 10});
  phone.advance(1);
  EXPECT_EQ(log, QStringList("double ended"));  // and every time again
}

TEST_F(TouchesTest, InnerTapsComeFirstAndControlsKeepTheirs) {
  add<TapGestureRecognizer>(*outer, "outer");
  add<TapGestureRecognizer>(*inner, "inner");
  const auto button = std::make_shared<Control>(QRectF(200, 0, 50, 50));
  button->addAction(ControlEvent::kTouchUpInside, [&](Control&) { log << "button"; });
  inner->addSubview(button);
  phone.tap({10, 10});
  phone.tap({210, 10});
  phone.tap({10, 300});
  EXPECT_EQ(log, QStringList({"inner ended", "button", "outer ended"}));
  log.clear();
  add<TapGestureRecognizer>(*button, "on the button");
  phone.tap({210, 10});
  EXPECT_EQ(log, QStringList("on the button ended"));
}

TEST_F(TouchesTest, ALongPressBeginsWhileTheFingerRestsAndAtOnceByTheRightButton) {
  add<LongPressGestureRecognizer>(*inner, "press");
  add<PanGestureRecognizer>(*outer, "pan");
  add<TapGestureRecognizer>(*inner, "tap");
  phone.press({10, 10});
  phone.advance(0.49);
  EXPECT_TRUE(log.isEmpty());
  phone.advance(0.02);
  EXPECT_EQ(log, QStringList("press began"));
  phone.move({10, 80});  // the list stays where it is
  phone.release();
  EXPECT_EQ(log, QStringList({"press began", "press ended"}));
  EXPECT_EQ(inner->entries.last(), "cancelled");
  log.clear();
  inner->entries.clear();
  phone.rightClick({10, 10});
  EXPECT_EQ(log, QStringList({"press began", "press ended"}));
  EXPECT_TRUE(inner->entries.isEmpty());
}

TEST_F(TouchesTest, AGestureWhoseViewHasEndedWithItsWindowReportsNothingMore) {
  auto window = std::make_shared<Window>();
  window->addSubview(std::exchange(outer, nullptr));
  window->makeKeyAndVisible();
  add<PanGestureRecognizer>(*inner->superview(), "pan");
  phone.press({50, 50});
  phone.move({50, 90});
  EXPECT_FALSE(std::exchange(log, {}).isEmpty());
  window = nullptr;
  ASSERT_FALSE(inner->superview());
  phone.move({50, 130});
  phone.release();
  EXPECT_EQ(log, QStringList());
}

TEST_F(TouchesTest, AGestureEndsWhenItsViewIsTakenOffWhileAllAroundItLeaves) {
  struct Leaving : View {
    using View::View;
    std::function<void()> left;
    void didMoveToWindow() override {
      if (!window() && left) left();
    }
  };
  const auto screen = std::make_shared<View>(QRectF(0, 0, 320, 568));
  const auto list = std::make_shared<Leaving>(QRectF(0, 0, 320, 100));
  const auto mark = std::make_shared<View>(QRectF(0, 100, 320, 100));
  list->left = [&] { mark->removeFromSuperview(); };
  int taps = 0;
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([&](GestureRecognizer&) { ++taps; });
  mark->addGestureRecognizer(tap);
  screen->addSubview(list);
  screen->addSubview(mark);
  phone.show(screen);
  phone.press({160, 150});
  screen->removeFromSuperview();
  phone.release();
  EXPECT_EQ(taps, 0);
}

TEST_F(TouchesTest, TwoFingersPinchAndTurnTogether) {
  const auto pinch = add<PinchGestureRecognizer>(*inner, "pinch");
  const auto turn = add<RotationGestureRecognizer>(*inner, "turn");
  rules.shouldRecognizeSimultaneously = [](auto&, auto&) { return true; };
  pinch->delegate = delegate;
  double scale = 1, angle = 0;
  pinch->addAction([&](GestureRecognizer&) { scale = pinch->scale(); });
  turn->addAction([&](GestureRecognizer&) { angle = turn->rotation(); });
  phone.press({100, 50}, 0);
  phone.press({150, 50}, 1);
  for (int step = 1; step <= 90; ++step) {
    const double way = qDegreesToRadians(double(step)), reach = 50 + step * 50 / 90.0;
    phone.move({100 + reach * std::cos(way), 50 + reach * std::sin(way)}, 1);
  }
  EXPECT_NEAR(scale, 100 / 58.3, 0.05);  // less the first points that woke it
  EXPECT_NEAR(angle, M_PI / 2 - 0.12, 0.03);
  phone.release(1);
  phone.release(0);
  EXPECT_EQ(log.size(), 4);
}

TEST_F(TouchesTest, ARecognizerEndsWhenSwitchedOffOrRefusesTheTouch) {
  const auto pan = add<PanGestureRecognizer>(*inner, "pan");
  phone.press({10, 10});
  phone.move({50, 10});
  pan->setEnabled(false);
  phone.move({90, 10});
  phone.release();
  EXPECT_EQ(log, QStringList({"pan began", "pan cancelled"}));
  log.clear();
  pan->setEnabled(true);
  rules.shouldReceiveTouch = [&](GestureRecognizer&, Touch& touch) { return touch.location().x() < 100; };
  pan->delegate = delegate;
  phone.drag({150, 10}, {200, 10});
  EXPECT_TRUE(log.isEmpty());
  phone.drag({50, 10}, {90, 10});
  EXPECT_EQ(log, QStringList({"pan began", "pan ended"}));
}

TEST_F(TouchesTest, TouchesAreSwallowedWhileTheProgramAsksForIt) {
  WindowStack::shared().beginIgnoringTouches();
  phone.tap({10, 10});
  EXPECT_TRUE(inner->entries.isEmpty());
  WindowStack::shared().endIgnoringTouches();
  phone.tap({10, 10});
  EXPECT_EQ(inner->entries.size(), 2);
}

TEST_F(TouchesTest, AControlReportsEachStepOfAPress) {
  const auto control = std::make_shared<Control>(QRectF(100, 300, 50, 50));
  phone.show(control);
  const std::vector<std::pair<ControlEvent, QString>> events{
      {ControlEvent::kTouchDown, "down"},         {ControlEvent::kTouchUpInside, "inside"},
      {ControlEvent::kTouchUpOutside, "outside"}, {ControlEvent::kTouchCancel, "cancel"},
      {ControlEvent::kTouchDragExit, "exit"},     {ControlEvent::kTouchDragEnter, "enter"},
  };
  for (const auto& [event, name] : events) {
    control->addAction(event,
                       [&, name = name](Control& from) { log << name + (from.isHighlighted() ? "*" : ""); });
  }
  phone.tap({110, 310});
  phone.advance(1);
  phone.press({110, 310});
  phone.move({110, 270});  // still within reach
  phone.move({110, 200});
  phone.move({110, 310});
  phone.move({110, 200});
  phone.release();
  EXPECT_EQ(log, QStringList({"down*", "inside", "down*", "exit", "enter*", "exit", "outside"}));
  log.clear();
  control->setEnabled(false);
  phone.tap({110, 310});
  EXPECT_TRUE(log.isEmpty());
}

}  // namespace
