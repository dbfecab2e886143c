// Scroll views under fingers, wheel and program, on a screen without a widget.
#include "platform/views/controls/button.h"
#include "platform/views/controls/control.h"
#include "platform/views/motion/animation.h"
#include "platform/views/scrolling/scroll_view.h"
#include "platform/views/touches/pan_gesture_recognizer.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/window_stack.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>
#include <cmath>

namespace {

// Writes down what a scroll view tells.
struct Listener {
  std::shared_ptr<ScrollDelegate> delegate = std::make_shared<ScrollDelegate>();
  QStringList calls;
  QPointF velocity;

  explicit Listener(ScrollView& scroll) {
    delegate->willBeginDragging = [this](ScrollView&) { calls << "begin"; };
    delegate->willEndDragging = [this](ScrollView&, const QPointF& speed, QPointF&) {
      calls << "release";
      velocity = speed;
    };
    delegate->didEndDragging = [this](ScrollView&, bool on) { calls << (on ? "end, on" : "end"); };
    delegate->willBeginDecelerating = [this](ScrollView&) { calls << "run"; };
    delegate->didEndDecelerating = [this](ScrollView&) { calls << "rest"; };
    delegate->didEndScrollingAnimation = [this](ScrollView&) { calls << "arrived"; };
    scroll.setDelegate(delegate);
  }
};

class ScrollViewTest : public testing::Test {
 protected:
  std::shared_ptr<ScrollView> make(const QSizeF& content, const QRectF& frame = {0, 0, 320, 500}) {
    auto scroll = std::make_shared<ScrollView>(frame);
    scroll->setContentSize(content);
    return scroll;
  }

  ScreenDriver driver;
};

TEST_F(ScrollViewTest, FollowsTheFingerThenRunsOn) {
  const auto scroll = make({320, 3000});
  Listener listener(*scroll);
  driver.show(scroll);
  driver.press({100, 400});
  for (int i = 1; i <= 10; ++i) {
    driver.advance(0.016);
    driver.move({100, 400.0 - 10 * i});
  }
  EXPECT_NEAR(scroll->contentOffset().y(), 90, 10) << "the content lies under the finger";
  EXPECT_TRUE(scroll->isDragging() && scroll->isTracking());
  driver.release();
  EXPECT_TRUE(scroll->isDecelerating() && !scroll->isDragging());
  EXPECT_NEAR(listener.velocity.y(), 0.6, 0.1) << "points a millisecond";
  const double released = scroll->contentOffset().y();
  driver.advance(5);
  EXPECT_NEAR(scroll->contentOffset().y() - released, 300, 50);
  EXPECT_EQ(listener.calls, (QStringList{"begin", "release", "end, on", "run", "rest"}));
}

TEST_F(ScrollViewTest, PullsBeyondItsEdgeAndComesHome) {
  const auto scroll = make({320, 300});
  driver.show(scroll);
  driver.drag({100, 100}, {100, 300}, 0.5);
  EXPECT_EQ(scroll->contentOffset().y(), 0) << "all is in view, nothing to pull";

  scroll->setAlwaysBounceVertical(true);
  driver.press({100, 100});
  for (int i = 1; i <= 20; ++i) {
    driver.advance(0.016);
    driver.move({100, 100.0 + 10 * i});
  }
  EXPECT_LT(scroll->contentOffset().y(), -65) << "a pull of 200 points must be able to refresh a list";
  EXPECT_GT(scroll->contentOffset().y(), -110);
  driver.advance(0.2);
  driver.release();
  driver.advance(1);
  EXPECT_EQ(scroll->contentOffset().y(), 0);
}

TEST_F(ScrollViewTest, ContentOnItsWayHomeIsNotThrownOnWhenItGrows) {
  const auto scroll = make({320, 1000});
  scroll->setContentOffset({0, 500});
  driver.show(scroll);
  driver.drag({100, 400}, {100, 300}, 0.1);
  driver.advance(0.15);
  const double pulled = scroll->contentOffset().y();
  ASSERT_GT(pulled, 510);
  scroll->setContentSize({320, 2000});
  driver.advance(3);
  EXPECT_NEAR(scroll->contentOffset().y(), pulled, 10);
}

TEST_F(ScrollViewTest, RestsWithinTheInsetThatTheEndOfADragSets) {
  const auto scroll = make({320, 300});
  scroll->setAlwaysBounceVertical(true);
  Listener listener(*scroll);
  listener.delegate->didEndDragging = [](ScrollView& it, bool) {
    animate({0.2}, [&] { it.setContentInset({0, 60, 0, 0}); });
  };
  driver.show(scroll);
  driver.drag({100, 100}, {100, 400}, 0.5);
  driver.advance(2);
  EXPECT_EQ(scroll->contentOffset().y(), -60);

  scroll->setContentInset({});
  driver.advance(1);
  EXPECT_EQ(scroll->contentOffset().y(), -60) << "an inset moves nothing";
  animate({1}, [&] { scroll->setContentOffset({0, 0}); });
  driver.advance(0.5);
  EXPECT_NEAR(scroll->contentOffset().y(), -30, 5) << "an offset moves step by step, also inside animate()";
  driver.advance(0.6);
  EXPECT_EQ(scroll->contentOffset().y(), 0);
}

TEST_F(ScrollViewTest, ATouchStopsRunningContentAndPressesNothing) {
  const auto scroll = make({320, 30000});
  const auto button = std::make_shared<Control>(QRectF(0, 0, 320, 30000));
  int presses = 0;
  button->addAction(ControlEvent::kTouchUpInside, [&](Control&) { ++presses; });
  scroll->addSubview(button);
  driver.show(scroll);
  driver.tap({100, 300});
  EXPECT_EQ(presses, 1);
  driver.drag({100, 400}, {100, 200}, 0.1);
  EXPECT_EQ(presses, 1) << "a drag that starts on a button scrolls";
  EXPECT_TRUE(scroll->isDecelerating());
  driver.advance(0.1);
  driver.press({100, 300});
  const double caught = scroll->contentOffset().y();
  driver.advance(0.5);
  driver.release();
  driver.advance(0.5);
  EXPECT_EQ(scroll->contentOffset().y(), caught);
  EXPECT_EQ(presses, 1);
  driver.tap({100, 300});
  EXPECT_EQ(presses, 2);
  scroll->setContentOffset({0, 0}, true);
  driver.tap({200, 100});
  EXPECT_EQ(presses, 2) << "nor does one on content that is being sent somewhere";
}

TEST_F(ScrollViewTest, TurnsOnePageAtATime) {
  const struct {
    const char* what;
    double from, to, seconds;
    double page;
  } cases[] = {{"a flick", 250, 200, 0.05, 2},
               {"a long fast swipe", 310, 10, 0.1, 2},
               {"a slow short drag", 250, 170, 1, 1},
               {"a slow long drag", 310, 110, 1, 2},
               {"back", 50, 100, 0.05, 0}};
  for (const auto& it : cases) {
    const auto scroll = make({320 * 5, 500});
    scroll->setPagingEnabled(true);
    scroll->setContentOffset({320, 0});
    driver.show(scroll);
    driver.drag({it.from, 100}, {it.to, 100}, it.seconds);
    driver.advance(1);
    EXPECT_EQ(scroll->contentOffset().x(), 320 * it.page) << it.what;
    scroll->removeFromSuperview();
  }
}

TEST_F(ScrollViewTest, KeysTurnWholePages) {
  const auto pager = make({960, 400});
  pager->setPagingEnabled(true);
  for (int page = 0; page < 3; ++page)
    pager->addSubview(std::make_shared<Button>(QRectF(page * 320 + 266, 100, 54, 48)));
  driver.show(pager);
  for (const auto& [key, page] :
       {std::pair(Qt::Key_Tab, 0), {Qt::Key_Tab, 1}, {Qt::Key_Tab, 2}, {Qt::Key_Backtab, 1}}) {
    driver.key(key);
    EXPECT_EQ(pager->contentOffset(), QPointF(page * 320, 0));
  }
}

TEST_F(ScrollViewTest, TheInnerOneTakesOnlyItsOwnDirectionAndItsOwnContent) {
  const auto outer = make({320, 3000});
  const auto inner = make({452, 60}, {0, 0, 320, 60});
  outer->addSubview(inner);
  driver.show(outer);
  driver.drag({200, 30}, {120, 34}, 0.5);
  driver.advance(2);
  EXPECT_GT(inner->contentOffset().x(), 40);
  EXPECT_EQ(outer->contentOffset().y(), 0);
  const double opened = inner->contentOffset().x();
  driver.drag({200, 50}, {196, 10}, 0.5);
  driver.advance(2);
  EXPECT_EQ(inner->contentOffset().x(), opened);
  EXPECT_GT(outer->contentOffset().y(), 20);

  const auto pager = make({960, 500});
  pager->setPagingEnabled(true);
  const auto photo = make({640, 500});
  pager->addSubview(photo);
  driver.show(pager);
  driver.drag({300, 100}, {20, 100}, 0.1);
  driver.advance(3);
  EXPECT_EQ(photo->contentOffset().x(), 320);
  EXPECT_EQ(pager->contentOffset().x(), 0);
  driver.drag({300, 100}, {20, 100}, 0.1);
  driver.advance(1);
  EXPECT_EQ(pager->contentOffset().x(), 320) << "a picture at its edge lets the pager go on";
}

TEST_F(ScrollViewTest, WhatIsPulledBeyondItsEdgeComesHomeThoughTheOuterOneTakesTheNextDrag) {
  const auto outer = make({960, 500}), inner = make({900, 500}, {320, 0, 320, 500});
  outer->setPagingEnabled(true);
  outer->addSubview(inner);
  outer->setContentOffset({320, 0});
  inner->setContentOffset({40, 0});
  driver.show(outer);
  driver.drag({40, 200}, {280, 200}, 0.5);
  driver.advance(0.05);
  ASSERT_LT(inner->contentOffset().x(), -20);
  driver.press({100, 200});
  for (int i = 1; i <= 4; ++i) driver.move({100.0 + 10 * i, 200});
  ASSERT_TRUE(outer->isDragging());
  driver.advance(0.5);
  driver.release();
  driver.advance(2);
  EXPECT_EQ(outer->contentOffset().x(), 320);
  EXPECT_EQ(inner->contentOffset().x(), 0);
}

TEST_F(ScrollViewTest, TheDelegateChoosesWhereItStops) {
  const auto scroll = make({320, 30000});
  Listener listener(*scroll);
  listener.delegate->willEndDragging = [](ScrollView&, const QPointF&, QPointF& target) {
    target.setY(std::round(target.y() / 100) * 100);
  };
  driver.show(scroll);
  driver.drag({100, 400}, {100, 250}, 0.1);
  driver.advance(6);
  EXPECT_GT(scroll->contentOffset().y(), 300);
  EXPECT_EQ(std::fmod(scroll->contentOffset().y(), 100), 0);

  // A swipe cell sends itself to one of its ends instead.
  listener.calls.clear();
  listener.delegate->willEndDragging = [](ScrollView& it, const QPointF&, QPointF&) {
    it.setContentOffset({0, 0}, true);
  };
  driver.drag({100, 400}, {100, 250}, 0.1);
  driver.advance(1);
  EXPECT_EQ(scroll->contentOffset().y(), 0);
  EXPECT_EQ(listener.calls, (QStringList{"begin", "end", "arrived"}));
}

TEST_F(ScrollViewTest, ContentThatGrowsAboveMovesNeitherViewNorFling) {
  const auto scroll = make({320, 30000});
  scroll->setContentOffset({0, 1000});
  driver.show(scroll);
  driver.press({100, 100});
  for (int i = 1; i <= 5; ++i) {
    driver.advance(0.016);
    driver.move({100, 100.0 + 20 * i});
  }
  double before = scroll->contentOffset().y();
  scroll->shiftContentOffset({0, 500});
  EXPECT_EQ(scroll->contentOffset().y(), before + 500);
  driver.advance(0.016);
  driver.move({100, 220});
  EXPECT_EQ(scroll->contentOffset().y(), before + 480) << "the drag goes on from there";
  driver.release();
  driver.advance(0.1);
  before = scroll->contentOffset().y();
  scroll->shiftContentOffset({0, 500});
  EXPECT_EQ(scroll->contentOffset().y(), before + 500);
  EXPECT_TRUE(scroll->isDecelerating());
  driver.advance(0.017);
  EXPECT_NEAR(scroll->contentOffset().y(), before + 480, 20);
}

TEST_F(ScrollViewTest, WhoeverPutsTheOffsetRightWhileHearingOfItHoldsTheContent) {
  const auto scroll = make({452, 60}, {0, 0, 320, 60});
  Listener listener(*scroll);
  listener.delegate->didScroll = [](ScrollView& it) {
    if (it.contentOffset().x() < 0) it.setContentOffset({0, 0});
  };
  driver.show(scroll);
  driver.press({100, 30});
  for (double x : {120.0, 150.0, 200.0}) {
    driver.advance(0.016);
    driver.move({x, 30});
    EXPECT_EQ(scroll->contentOffset().x(), 0);
  }
  driver.move({80, 30});
  EXPECT_GT(scroll->contentOffset().x(), 0) << "the drag has not ended";
}

TEST_F(ScrollViewTest, ContentThatBecomesShorterIsPulledIntoView) {
  const auto scroll = make({320, 3000});
  scroll->setContentOffset({0, 2500});
  scroll->setContentSize({320, 1000});
  EXPECT_EQ(scroll->contentOffset().y(), 500);
  scroll->setFrame({0, 0, 320, 700});
  EXPECT_EQ(scroll->contentOffset().y(), 300);
}

TEST_F(ScrollViewTest, ContentThatVanishesWhileItIsReadLeavesNoBarOfEndlessLength) {
  const auto scroll = make({320, 3000});
  driver.show(scroll);
  driver.press({100, 400});
  driver.advance(0.1);
  driver.move({100, 100});
  ASSERT_FALSE(scroll->subviews().empty()) << "the bar";
  scroll->setContentSize({320, 0});
  driver.move({100, 80});
  for (const auto& bar : scroll->subviews()) EXPECT_LE(bar->frame().height(), scroll->height());
  driver.release();
}

TEST_F(ScrollViewTest, AMouseWheelGlidesAndPullsOnlyWhenItStartsAtTheEdge) {
  const auto scroll = make({320, 3000});
  scroll->setContentOffset({0, 100});
  Listener listener(*scroll);
  driver.show(scroll);
  driver.wheel({100, 100}, {0, -60});
  driver.advance(0.04);
  EXPECT_GT(scroll->contentOffset().y(), 105);
  EXPECT_LT(scroll->contentOffset().y(), 155) << "it glides";
  driver.advance(1);
  EXPECT_EQ(scroll->contentOffset().y(), 160);
  EXPECT_EQ(listener.calls, (QStringList{"begin", "release", "end"}));

  double farthest = 0;
  listener.delegate->didScroll = [&](ScrollView& it) {
    farthest = std::min(farthest, it.contentOffset().y());
  };
  for (int i = 0; i < 8; ++i) {
    driver.wheel({100, 100}, {0, 60});
    driver.advance(0.05);
  }
  driver.advance(1);
  EXPECT_EQ(scroll->contentOffset().y(), 0);
  EXPECT_EQ(farthest, 0) << "wheeled up to the top, it stops there";
  for (int i = 0; i < 4; ++i) {
    driver.wheel({100, 100}, {0, 60});
    driver.advance(0.05);
  }
  EXPECT_LT(farthest, -65) << "wheeled on at the top, it can refresh";
  const auto row = std::make_shared<Control>(QRectF(0, 0, 320, 3000));
  int presses = 0;
  row->addAction(ControlEvent::kTouchUpInside, [&](Control&) { ++presses; });
  scroll->addSubview(row);
  driver.advance(0.38);
  driver.tap({100, 100});
  EXPECT_EQ(presses, 1) << "whoever has seen the top clicks there";
  driver.advance(1);
  EXPECT_EQ(scroll->contentOffset().y(), 0);
}

TEST_F(ScrollViewTest, AWheelThatTakesOverAFastScrollNeverTurnsItBack) {
  const auto scroll = make({320, 9000});
  driver.show(scroll);
  scroll->setContentOffset({0, 2000}, true);
  driver.advance(0.15);
  driver.wheel({100, 100}, {0, -60});
  for (int i = 0; i < 60; ++i) {
    const double before = scroll->contentOffset().y();
    driver.advance(0.016);
    ASSERT_GE(scroll->contentOffset().y(), before) << i;
  }
}

// Many desktops report two fingers on a touch pad as a wheel with small notches.
TEST_F(ScrollViewTest, ContentKeepsUpWithAWheelThatTurnsOftenerThanFramesAreDrawn) {
  const auto scroll = make({320, 9000});
  driver.show(scroll);
  for (const double pause : {0.008, 0.002}) {
    scroll->setContentOffset({});
    for (double time = 0; time < 1; time += pause) {
      driver.wheel({100, 100}, {0, -1000 * pause});
      driver.advance(pause);
    }
    EXPECT_GT(scroll->contentOffset().y(), 900) << pause;
    driver.advance(1);
    EXPECT_NEAR(scroll->contentOffset().y(), 1000, 10) << pause;
  }
}

TEST_F(ScrollViewTest, TwoFingersOnATouchPadDragAndThrow) {
  const auto scroll = make({320, 3000});
  Listener listener(*scroll);
  driver.show(scroll);
  const auto send = [&](double way, Wheel::Phase phase) {
    WindowStack::shared().wheel({{100, 100}, {0, way}, phase});
    driver.advance(0.016);
  };
  send(0, Wheel::Phase::kBegan);
  for (int i = 0; i < 10; ++i) send(-10, Wheel::Phase::kMoved);
  EXPECT_EQ(scroll->contentOffset().y(), 100);
  send(0, Wheel::Phase::kEnded);
  send(-10, Wheel::Phase::kMomentum);
  driver.advance(5);
  EXPECT_GT(scroll->contentOffset().y(), 300);
  EXPECT_EQ(listener.calls, (QStringList{"begin", "release", "end, on", "run", "rest"}));

  const QPointF rest = scroll->contentOffset();
  for (int i = 0; i < 10; ++i) send(10, Wheel::Phase::kMoved);
  driver.advance(0.5);
  send(0, Wheel::Phase::kEnded);
  driver.advance(5);
  EXPECT_EQ(scroll->contentOffset(), rest - QPointF(0, 100)) << "fingers that rested throw nothing";
}

TEST_F(ScrollViewTest, WhatTwoFingersDragIsTheirsUntilTheyAreLifted) {
  const auto list = make({320, 3000});
  const auto row = make({640, 60}, {0, 0, 320, 60}), next = make({640, 60}, {0, -60, 320, 60});
  row->setPagingEnabled(true);
  list->addSubview(row);
  list->addSubview(next);
  driver.show(list);
  const auto send = [&](double way, Wheel::Phase phase) {
    WindowStack::shared().wheel({{100, 30}, {way, 0}, phase});
    driver.advance(0.016);
  };
  send(0, Wheel::Phase::kBegan);
  for (int i = 0; i < 10; ++i) send(-10, Wheel::Phase::kMoved);
  for (const auto& each : {row, next}) each->setFrame(each->frame().translated(0, 60));
  for (int i = 0; i < 10; ++i) send(-10, Wheel::Phase::kMoved);
  send(0, Wheel::Phase::kEnded);
  driver.advance(2);
  EXPECT_EQ(row->contentOffset(), QPointF(320, 0));
  EXPECT_FALSE(row->isDragging());
  EXPECT_EQ(next->contentOffset(), QPointF()) << "a new row that has come under the pointer";

  send(0, Wheel::Phase::kBegan);
  for (int i = 0; i < 10; ++i) send(-10, Wheel::Phase::kMoved);
  EXPECT_EQ(next->contentOffset(), QPointF(100, 0));
}

TEST_F(ScrollViewTest, ZoomsAroundTheFingersAndWithinItsLimits) {
  const auto scroll = make({320, 480}, {0, 0, 320, 480});
  const auto picture = std::make_shared<View>(QRectF(0, 0, 320, 480));
  scroll->addSubview(picture);
  Listener listener(*scroll);
  listener.delegate->viewForZooming = [&](ScrollView&) { return picture.get(); };
  scroll->setMaximumZoomScale(2);
  driver.show(scroll);

  driver.press({140, 240}, 0);
  driver.press({180, 240}, 1);
  const QPointF spot = scroll->convert(QPointF(160, 240), picture.get());
  for (int i = 1; i <= 10; ++i) {
    driver.advance(0.016);
    driver.move({140.0 - 2 * i, 240}, 0);
    driver.move({180.0 + 2 * i, 240}, 1);
  }
  EXPECT_TRUE(scroll->isZooming());
  EXPECT_GT(scroll->zoomScale(), 1.4);
  const QPointF now = driver.window->convert(QPointF(160, 240), picture.get());
  EXPECT_NEAR(now.x(), spot.x(), 6);
  EXPECT_NEAR(now.y(), spot.y(), 6);
  for (int i = 1; i <= 10; ++i) {
    driver.advance(0.016);
    driver.move({120.0 - 10 * i, 240}, 0);
    driver.move({200.0 + 10 * i, 240}, 1);
  }
  EXPECT_GT(scroll->zoomScale(), 2) << "beyond the limit it yields a little";
  EXPECT_LT(scroll->zoomScale(), 4);
  driver.release(0);
  driver.release(1);
  driver.advance(1);
  EXPECT_EQ(scroll->zoomScale(), 2);
  EXPECT_EQ(scroll->contentSize(), QSizeF(640, 960));
  EXPECT_EQ(picture->frame(), QRectF(0, 0, 640, 960));

  scroll->zoomToRect({0, 0, 320, 480}, true);
  driver.advance(1);
  EXPECT_EQ(scroll->zoomScale(), 1);
  EXPECT_EQ(scroll->contentOffset(), QPointF(0, 0));
}

TEST_F(ScrollViewTest, ZoomingOnBeforeTheLastStepHasEndedKeepsTheMiddle) {
  const auto scroll = make({320, 480}, {0, 0, 320, 480});
  const auto picture = std::make_shared<View>(QRectF(0, 0, 320, 480));
  scroll->addSubview(picture);
  Listener listener(*scroll);
  listener.delegate->viewForZooming = [&](ScrollView&) { return picture.get(); };
  scroll->setMaximumZoomScale(8);
  driver.show(scroll);
  for (const double scale : {2, 4, 8, 4}) {
    scroll->setZoomScale(scale, true);
    driver.advance(0.06);
  }
  driver.advance(1);
  EXPECT_EQ(scroll->convert(scroll->bounds().center(), picture.get()), QPointF(160, 240));
}

// The pull-down header's way: it keeps the content down while it loads, shows the outcome for a second in an
// animation that only changes the inset, then lets the content go home.
TEST_F(ScrollViewTest, AnAnimatedInsetTakesItsTimeAndMovesNothing) {
  const auto scroll = make({320, 300});
  scroll->setContentInset({0, 60, 0, 0});
  scroll->setContentOffset({0, -60});
  driver.show(scroll);
  bool isOver = false;
  animate(
      {1}, [&] { scroll->setContentInset({}); }, [&](bool) { isOver = true; });
  driver.advance(0.9);
  EXPECT_FALSE(isOver);
  EXPECT_EQ(scroll->contentOffset().y(), -60);
  driver.advance(0.2);
  EXPECT_TRUE(isOver);
}

TEST_F(ScrollViewTest, ScrollsWhileItsSizeChanges) {
  const auto scroll = make({320, 3000});
  scroll->setBackgroundColor(Qt::red);
  driver.show(scroll);
  animate({1, 0, Curve::kLinear}, [&] {
    scroll->setFrame({0, 0, 320, 300});
    scroll->setContentOffset({0, 2700});
  });
  driver.advance(0.5);
  EXPECT_NEAR(scroll->contentOffset().y(), 1350, 60);
  EXPECT_EQ(driver.pixel({100, 380}), QColor(Qt::red)) << "the lower edge is on its way";
  EXPECT_EQ(driver.pixel({100, 420}), QColor(Qt::white));
  driver.advance(0.6);
  EXPECT_EQ(driver.pixel({100, 310}), QColor(Qt::white));
  EXPECT_EQ(scroll->contentOffset().y(), 2700);
}

TEST_F(ScrollViewTest, AnAnimatedScrollStopsAtAnEndThatHasMovedMeanwhile) {
  const auto scroll = make({320, 3000});
  driver.show(scroll);
  scroll->setContentOffset({0, 2500}, true);
  driver.advance(0.1);
  scroll->setFrame({0, 0, 320, 530});
  driver.advance(1);
  EXPECT_EQ(scroll->contentOffset().y(), 2470);

  scroll->setContentOffset({0, 2000});
  scroll->setContentOffset({0, 2450}, true);
  driver.advance(0.1);
  scroll->shiftContentOffset({0, 60});
  driver.advance(1);
  EXPECT_EQ(scroll->contentOffset().y(), 2470) << "what is read has moved towards the end";
}

TEST_F(ScrollViewTest, LeavingTheScreenEndsAnAnimatedScrollAtItsTarget) {
  const auto scroll = make({320, 3000});
  Listener listener(*scroll);
  driver.show(scroll);
  scroll->setContentOffset({0, 700}, true);
  driver.advance(0.1);
  EXPECT_GT(scroll->contentOffset().y(), 0);
  EXPECT_LT(scroll->contentOffset().y(), 700);
  scroll->removeFromSuperview();
  EXPECT_EQ(scroll->contentOffset().y(), 700);
  EXPECT_EQ(listener.calls, QStringList{"arrived"});

  // A wheel that has pulled it beyond its top is not there to let go of it.
  driver.show(scroll);
  scroll->setContentOffset({});
  driver.wheel({100, 100}, {0, 120});
  driver.advance(0.05);
  EXPECT_LT(scroll->contentOffset().y(), 0);
  scroll->removeFromSuperview();
  EXPECT_EQ(scroll->contentOffset().y(), 0);
}

}  // namespace
