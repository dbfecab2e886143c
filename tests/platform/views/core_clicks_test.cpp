#include "platform/base/timer_list.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/motion/animation.h"
#include "platform/views/motion/frame_ticker.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>

namespace {

const QRectF kPlace(20, 100, 200, 44);
const QPointF kMiddle = kPlace.center();

struct ClicksTest : testing::Test {
  ScreenDriver phone;
  QStringList log;
  std::shared_ptr<TableDataSource> rows = std::make_shared<TableDataSource>();
  std::shared_ptr<TableDelegate> choices = std::make_shared<TableDelegate>();

  std::shared_ptr<Button> button(const QString& name) {
    auto button = std::make_shared<Button>(kPlace);
    button->addAction(ControlEvent::kTouchUpInside, [=, this](Control&) { log << name; });
    return button;
  }
  std::shared_ptr<View> stepping(const QString& name) {
    auto stepping = button(name);
    stepping->setTakesEveryClick(true);
    return stepping;
  }
  std::shared_ptr<View> listening(const QString& name, int taps) {
    auto view = std::make_shared<View>(kPlace);
    const auto tap = std::make_shared<TapGestureRecognizer>();
    tap->numberOfTapsRequired = taps;
    tap->addAction([=, this](GestureRecognizer&) { log << name; });
    view->addGestureRecognizer(tap);
    return view;
  }
  std::shared_ptr<TableView> table() {
    auto table = std::make_shared<TableView>(kPlace);
    rows->numberOfRows = [](TableView&, int) { return 9; };
    rows->cellForRow = [](TableView&, IndexPath) { return std::make_shared<TableViewCell>(); };
    choices->didSelectRow = [this](TableView&, IndexPath) { log << "row"; };
    table->setDataSource(rows);
    table->setDelegate(choices);
    return table;
  }
  QStringList heard() {
    phone.advance(1);
    return std::exchange(log, {});
  }
};

// Whoever clicks again because nothing happens doesn't mean what has come there unseen.
TEST_F(ClicksTest, NothingIsPressedThatCameWhileTheProgramStoodStill) {
  const auto answer = button("answer");
  answer->setFrame(kPlace.translated(0, 200));
  phone.show(answer);
  animate({.duration = 0.2, .delay = 0.1}, [&] { answer->setFrame(kPlace); });
  phone.advance(0.05);
  TimerList::shared().setManual(true);  // drops the timer of the frames
  phone.advance(2);
  FrameTicker frames;  // starts it anew
  frames.start([](double) {});
  phone.advance(0.02);
  const auto click = [&] {
    phone.press(kMiddle);
    phone.release();
    return heard();
  };
  EXPECT_EQ(click(), QStringList());
  EXPECT_EQ(click(), QStringList("answer"));
}

TEST_F(ClicksTest, ADoubleClickIsOneClickButForWhatStepsOrListensForIt) {
  struct Case {
    QString name;
    std::shared_ptr<View> view;
    int ofADoubleClick, ofTwoClicks;
  };
  for (const Case& each : {Case{"button", button("button"), 1, 2},
                           {"row", table(), 1, 2},
                           {"tap", listening("tap", 1), 1, 2},
                           {"step", stepping("step"), 2, 2},
                           {"double tap", listening("double tap", 2), 1, 0}}) {
    SCOPED_TRACE(each.name.toStdString());
    phone.show(each.view);
    phone.doubleTap(kMiddle);
    EXPECT_EQ(heard(), QStringList(each.ofADoubleClick, each.name));
    phone.tap(kMiddle);
    phone.tap(kMiddle);
    EXPECT_EQ(heard(), QStringList(each.ofTwoClicks, each.name));
    each.view->removeFromSuperview();
  }
}

TEST_F(ClicksTest, TheSecondHalfPressesNothingThatHasComeUnderThePointer) {
  for (const bool steps : {false, true}) {
    const auto first = button("first"), next = button("next");
    next->setTakesEveryClick(steps);
    first->addAction(ControlEvent::kTouchUpInside, [&](Control&) { phone.show(next); });
    phone.show(first);
    phone.doubleTap(kMiddle);
    EXPECT_EQ(heard(), QStringList("first"));
    phone.tap(kMiddle);
    EXPECT_EQ(heard(), QStringList("next"));
    first->removeFromSuperview();
    next->removeFromSuperview();
  }
}

TEST_F(ClicksTest, ADragIsNoClickBeforeTheNextAndMayFollowOneAtOnce) {
  const auto list = table();
  phone.show(list);
  const QPointF above = kMiddle - QPointF(0, 30);
  phone.tap(kMiddle);
  phone.press(kMiddle);
  phone.move(above);
  phone.release();
  EXPECT_GT(list->contentOffset().y(), 10);
  list->setContentOffset({0, 44});
  phone.press(above + QPointF(0, 15));
  phone.release();
  EXPECT_EQ(heard(), QStringList({"row", "row"}));
}

TEST_F(ClicksTest, WhatSlidesOrFadesInIsPressedOnlyOnceItStands) {
  const std::function<void(View&)> ways[] = {
      [](View& view) { view.setFrame(view.frame().translated(0, 100)); },
      [](View& view) { view.setAlpha(0); },
      [](View& view) { view.setTransform(QTransform::fromScale(0.5, 0.5)); },
  };
  for (const auto& away : ways) {
    const auto sheet = std::make_shared<View>(QRectF(0, 0, 320, 400));
    const auto answer = button("answer");
    key_buttons::confirmWith(answer);
    sheet->addSubview(answer);
    phone.show(sheet);
    const QRectF home = sheet->frame();
    away(*sheet);
    animate({.duration = 0.3, .delay = 0.1}, [&] {
      sheet->setTransform({});
      sheet->setFrame(home);
      sheet->setAlpha(1);
    });
    phone.tap(kMiddle);
    phone.advance(0.2);
    phone.tap(kMiddle + QPointF(50, 0));
    EXPECT_FALSE(phone.key(Qt::Key_Return));
    EXPECT_EQ(heard(), QStringList());
    phone.tap(kMiddle);
    EXPECT_TRUE(phone.key(Qt::Key_Return));
    EXPECT_EQ(heard(), QStringList({"answer", "answer"}));
    sheet->removeFromSuperview();
  }
}

// A practised hand is at the button of a panel before the spring has come to its very end.
TEST_F(ClicksTest, WhatASpringHasBroughtToItsPlaceTakesTheNextClick) {
  const auto risen = button("risen");
  risen->setFrame(kPlace.translated(0, 75));
  phone.show(risen);
  animate({.duration = 0.5, .curve = Curve::kKeyboard}, [&] { risen->setFrame(kPlace); });
  phone.advance(0.35);
  phone.tap(kMiddle);
  EXPECT_EQ(heard(), QStringList("risen"));
}

TEST_F(ClicksTest, WhoPressesWhatComesToShowSomethingElsePressesNothing) {
  const auto row = std::make_shared<View>(QRectF(0, 0, 320, 400));
  for (const auto& view : {std::shared_ptr<View>(button("button")), listening("tap", 1)}) {
    row->addSubview(view);
    phone.show(row);
    phone.press(kMiddle);
    row->forgetPresses();
    phone.release();
    EXPECT_EQ(heard(), QStringList());
    phone.tap(kMiddle);
    EXPECT_EQ(heard().size(), 1);
    view->removeFromSuperview();
  }
}

}  // namespace
