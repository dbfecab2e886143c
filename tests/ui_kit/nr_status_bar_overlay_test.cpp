#include "ui_kit/status/nr_status_bar_overlay.h"
#include "platform/base/notification_center.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/pan_gesture_recognizer.h"
#include "platform/views/tree/application_notices.h"
#include "support/screen_driver.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

struct Listener : std::enable_shared_from_this<Listener> {
  NRStatusBarOverlayDelegate strip;
  QStringList heard;
  int taps = 0;

  static std::shared_ptr<Listener> make() {
    auto made = std::make_shared<Listener>();
    auto* self = made.get();
    made->strip.didSwitch = [self](const QString& from, const QString& to) {
      self->heard << from + '>' + to;
    };
    made->strip.didClearMessageQueue = [self](const std::vector<NRStatusBarMessage>& messages) {
      for (const auto& message : messages) self->heard << '-' + message.text;
    };
    made->strip.didHide = [self] { self->heard << "hidden"; };
    made->strip.didRecognizeGesture = [self](GestureRecognizer&) { ++self->taps; };
    return made;
  }
};

class NRStatusBarOverlayTest : public testing::Test {
 protected:
  NRStatusBarOverlayTest() { strip->delegate = delegateOf(listener.get(), &Listener::strip); }
  ~NRStatusBarOverlayTest() override {
    strip->delegate.reset();
    strip->setAnimation(NRStatusBarOverlay::Animation::kNone);
    strip->clearAndHide();
    phone.advance(3);
  }
  ScreenDriver phone;
  std::shared_ptr<Listener> listener = Listener::make();
  std::shared_ptr<NRStatusBarOverlay> strip = NRStatusBarOverlay::sharedOverlay();
};

TEST_F(NRStatusBarOverlayTest, MessagesTakeTurnsAndTheLastOneTakesTheStripAway) {
  for (const QString text : {"one", "two", "three"}) strip->postMessage(text);
  phone.advance(0.9);
  EXPECT_EQ(strip->visibleStatusLabel()->text(), "one");
  phone.advance(2.2);
  EXPECT_THAT(listener->heard, ElementsAre(">one", "one>two", "two>three"));
  strip->postFinishMessage("done", 2);
  phone.advance(1.9);
  EXPECT_TRUE(phone.shows("done"));
  EXPECT_FALSE(strip->finishedLabel()->isHidden());
  phone.advance(0.8);
  EXPECT_TRUE(strip->isReallyHidden());
  EXPECT_THAT(listener->heard, ElementsAre(">one", "one>two", "two>three", "three>done", "hidden"));

  // Nobody sees it, and what lies below gets the touches.
  const auto below = std::make_shared<View>(QRectF(0, 0, 320, 20));
  phone.show(below);
  EXPECT_EQ(strip->hitTest({100, 10}), nullptr);
}

TEST_F(NRStatusBarOverlayTest, AnUrgentMessageOvertakesThoseThatWait) {
  for (const QString text : {"one", "two", "three"}) strip->postMessage(text, 0.0, true);
  strip->postImmediateMessage("now", 0.0, true);
  phone.advance(3);
  EXPECT_THAT(listener->heard, ElementsAre("-three", "-two", ">one", "one>now"));

  // Emptied while one scrolls in: the next one isn't lost with it.
  strip->postMessage("four");
  phone.advance(0.3);
  strip->clearAndHide();
  strip->postMessage("five");
  phone.advance(3);
  EXPECT_EQ(strip->visibleStatusLabel()->text(), "five");
  EXPECT_FALSE(strip->isReallyHidden());
}

TEST_F(NRStatusBarOverlayTest, CoversOnlyAPartOfTheStatusBarWhenMoved) {
  const QRectF whole = strip->frame();
  strip->setFrame({210, 0, 110, 20});
  strip->postImmediateMessage("李小明：会议改到下午三点，请带上报告", 4, true);
  phone.advance(1);
  EXPECT_EQ(strip->backgroundView()->frame(), QRectF(0, 0, 110, 20));
  EXPECT_EQ(strip->visibleStatusLabel()->frame(), QRectF(5, 0, 100, 19));
  EXPECT_EQ(phone.pixel({200, 10}), QColor(Qt::white));
  EXPECT_NE(phone.pixel({212, 10}), QColor(Qt::white));
  phone.advance(4);
  strip->setFrame(whole);
}

TEST_F(NRStatusBarOverlayTest, WaitsWhileTheUserIsAway) {
  postNotification(kApplicationWillResignActiveNotification);
  strip->postMessage("later");
  phone.advance(2);
  EXPECT_TRUE(strip->isReallyHidden());
  postNotification(kApplicationDidBecomeActiveNotification);
  phone.advance(1);
  EXPECT_EQ(strip->visibleStatusLabel()->text(), "later");
}

TEST_F(NRStatusBarOverlayTest, ATapShrinksItOrShowsWhatWasSaid) {
  strip->detailView()->setHistoryEnabled(true);
  for (const QString text : {"one", "two", "three"}) strip->postMessage(text, 0.0, false);
  phone.advance(2);
  phone.tap({100, 10});
  EXPECT_EQ(listener->taps, 1);
  EXPECT_TRUE(strip->detailView()->isDetailViewHidden()) << "taps do nothing yet";

  strip->setAnimation(NRStatusBarOverlay::Animation::kFallDown);
  phone.tap({100, 10});
  phone.advance(1);
  EXPECT_EQ(strip->detailView()->frame().top(), -75);
  EXPECT_EQ(strip->detailView()->historyTableView()->frame().top(), 95);
  EXPECT_TRUE(phone.shows("one"));
  phone.keepPicture("status strip history");

  strip->setAnimation(NRStatusBarOverlay::Animation::kShrink);
  EXPECT_TRUE(strip->detailView()->isDetailViewHidden());
  const QRectF whole = strip->backgroundView()->frame();
  phone.tap({100, 10});
  phone.advance(1);
  EXPECT_EQ(strip->backgroundView()->frame(), QRectF(294, 0, 26, 20));
  phone.tap({300, 10});
  phone.advance(1);
  EXPECT_EQ(strip->backgroundView()->frame(), whole);
  EXPECT_EQ(strip->visibleStatusLabel()->frame().right(), whole.width() - 5);
  strip->detailView()->setHistoryEnabled(false);
}

TEST_F(NRStatusBarOverlayTest, SwipesThatItsOwnerAttachesMoveTheHistoryOnceTheyHaveEnded) {
  strip->detailView()->setHistoryEnabled(true);
  strip->postMessage("one", 0.0, false);
  strip->postErrorMessage("failed", 20, false);
  phone.advance(2);
  EXPECT_EQ(strip->detailView()->messageHistory(), QStringList("one"));
  EXPECT_EQ(strip->finishedLabel()->text(), "✗");
  const auto pad = std::make_shared<View>(QRectF(0, 200, 320, 200));
  const auto swipe = std::make_shared<PanGestureRecognizer>();
  swipe->addAction([&](GestureRecognizer& it) {
    swipe->translation().y() > 0 ? strip->contentViewSwipedDown(it) : strip->contentViewSwipedUp(it);
  });
  pad->addGestureRecognizer(swipe);
  phone.show(pad);

  phone.press({100, 250});
  phone.move({100, 350});
  EXPECT_TRUE(strip->detailView()->isDetailViewHidden());
  phone.release();
  EXPECT_FALSE(strip->detailView()->isDetailViewHidden());
  phone.drag({100, 350}, {100, 250});
  EXPECT_TRUE(strip->detailView()->isDetailViewHidden());
  EXPECT_EQ(listener->taps, 2);
  strip->detailView()->setHistoryEnabled(false);
}

TEST_F(NRStatusBarOverlayTest, ItsSendBarCallsOnWhenItHasRunAndTakesTheStripAway) {
  bool hasRun = false;
  strip->setupSendProgress(0.5, 2, [&] { hasRun = true; });
  phone.advance(1.9);
  EXPECT_FALSE(hasRun || strip->isReallyHidden());
  phone.advance(0.2);
  EXPECT_TRUE(hasRun);
  strip->hideSendProgressView();
  phone.advance(1);
  EXPECT_TRUE(strip->isReallyHidden());
  EXPECT_TRUE(strip->detailView()->isDetailViewHidden());
}

TEST_F(NRStatusBarOverlayTest, RemembersBeingShrunkAndMakesRoomForItsDetailText) {
  strip->setShrinked(true, false);
  strip->saveState();
  strip->setShrinked(false, false);
  strip->restoreState();
  EXPECT_TRUE(strip->isShrinked());
  strip->setShrinked(false, false);

  strip->detailView()->setDetailViewMode(NRStatusBarDetailView::DetailMode::kText);
  strip->detailView()->setDetailViewHidden(false, false);
  strip->detailView()->setDetailText("one");
  const double low = strip->detailView()->height();
  strip->detailView()->setDetailText("one\ntwo\nthree");
  EXPECT_GT(strip->detailView()->height(), low);
  strip->detailView()->setDetailViewMode(NRStatusBarDetailView::DetailMode::kCustom);
}

TEST_F(NRStatusBarOverlayTest, ProgressNeverGoesBackExceptToItsStart) {
  for (const auto& [set, is] :
       {std::pair{0.0, 0.0}, {0.5, 0.5}, {0.3, 0.5}, {1.5, 1.0}, {0.0, 0.0}, {1.0, 1.0}}) {
    strip->setProgress(set);
    EXPECT_EQ(strip->progress(), is);
  }
}

}  // namespace
