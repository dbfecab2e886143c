#include "platform/views/tree/screen.h"

#include "platform/base/notification_center.h"
#include "platform/views/controls/button.h"
#include "platform/views/editing/text_field.h"
#include "platform/views/scrolling/scroll_view.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/image_view.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>

#include <QtTest/qtesttouch.h>
#include <QCoreApplication>
#include <QInputMethodEvent>
#include <QMouseEvent>
#include <QWindow>

namespace {

// The desktop's own events, in a window twice as large as the phone and with 80 pixels to spare on each side.
class DesktopEvents : public testing::Test {
 protected:
  DesktopEvents() { screen.resize(800, 1136); }

  static QPointF pixelOf(const QPointF& point) { return point * 2 + QPointF(80, 0); }
  void send(QEvent&& event) {
    QCoreApplication::sendEvent(&screen, &event);
    phone.advance(0.02);
  }
  void drag(const QPointF& from, const QPointF& to) {
    const auto mouse = [this](QEvent::Type type, const QPointF& at, Qt::MouseButton changed,
                              Qt::MouseButton held) {
      send(QMouseEvent(type, pixelOf(at), pixelOf(at), changed, held, Qt::NoModifier));
    };
    mouse(QEvent::MouseButtonPress, from, Qt::LeftButton, Qt::LeftButton);
    if (to != from) mouse(QEvent::MouseMove, to, Qt::NoButton, Qt::LeftButton);
    mouse(QEvent::MouseButtonRelease, to, Qt::LeftButton, Qt::NoButton);
    phone.advance(1);
  }
  void wheel(const QPointF& at, QPoint pixels, QPoint angle, Qt::KeyboardModifier key,
             Qt::ScrollPhase phase) {
    send(QWheelEvent(pixelOf(at), pixelOf(at), pixels, angle, Qt::NoButton, key, phase, false));
  }

  ScreenDriver phone;
  Screen screen;
};

}  // namespace

// Whoever has the window open behind a locked desktop, or the other way round, is away once and back once.
TEST(Screen, TellsWhenTheUserCannotSeeIt) {
  ScreenDriver phone;
  Screen screen;
  screen.show();
  QStringList notes;
  const Observation away =
      observe(kApplicationWillResignActiveNotification, [&](const Notification&) { notes.append("away"); });
  const Observation back =
      observe(kApplicationDidBecomeActiveNotification, [&](const Notification&) { notes.append("back"); });
  screen.setLocked(true);
  screen.hide();
  EXPECT_EQ(notes, QStringList("away"));
  screen.setLocked(false);
  EXPECT_EQ(notes, QStringList("away"));
  screen.show();
  EXPECT_EQ(notes, (QStringList{"away", "back"}));
  screen.showMinimized();
  EXPECT_EQ(notes, (QStringList{"away", "back", "away"}));
  screen.showNormal();
  EXPECT_EQ(notes.size(), 4);

  // All that a window under Wayland hears when its user minimises it, and when he comes back.
  Q_EMIT screen.windowHandle()->windowStateChanged(Qt::WindowMinimized);
  EXPECT_EQ(notes.mid(4), QStringList("away"));
  Q_EMIT screen.windowHandle()->windowStateChanged(Qt::WindowNoState);
  EXPECT_EQ(notes.mid(4), QStringList("away"));
  QEvent activation(QEvent::WindowActivate);
  QCoreApplication::sendEvent(&screen, &activation);
  EXPECT_EQ(notes.mid(4), (QStringList{"away", "back"}));

  // A desktop's lock may crash, and tells of no end then. Nobody clicks through one that is there.
  screen.setLocked(true);
  QMouseEvent press(QEvent::MouseButtonPress, QPointF(9, 9), QPointF(9, 9), Qt::LeftButton, Qt::LeftButton,
                    Qt::NoModifier);
  QCoreApplication::sendEvent(&screen, &press);
  EXPECT_EQ(notes.mid(6), (QStringList{"away", "back"}));
}

// Under Wayland the window then has one scale and what it is painted on another.
TEST_F(DesktopEvents, PicturesKeepTheirSizeWhenTheDesktopIsSetToAnotherScale) {
  const auto picture = std::make_shared<ImageView>(QRectF(20, 100, 40, 40));
  picture->setImage(Image::solid(Qt::red, {40, 40}));
  phone.show(picture);
  QImage frame(screen.size() * 2, QImage::Format_ARGB32_Premultiplied);
  frame.setDevicePixelRatio(2);
  screen.render(&frame);
  const auto colorAt = [&](const QPointF& point) { return frame.pixelColor((pixelOf(point) * 2).toPoint()); };
  EXPECT_EQ(colorAt({57, 137}), Qt::red);
  EXPECT_NE(colorAt({63, 143}), Qt::red);
}

TEST_F(DesktopEvents, MouseKeysAndInputMethodReachTheFieldBelowThem) {
  const auto field = std::make_shared<TextField>(QRectF(20, 100, 200, 30));
  field->setText("周五开会");
  phone.show(field);
  drag({225, 115}, {225, 115});
  EXPECT_FALSE(field->isFirstResponder());
  drag({215, 115}, {215, 115});
  ASSERT_TRUE(field->isFirstResponder());

  QInputMethodQueryEvent query(Qt::ImCursorRectangle);
  QCoreApplication::sendEvent(&screen, &query);
  EXPECT_TRUE(QRectF(pixelOf({60, 100}), pixelOf({120, 130}))
                  .contains(query.value(Qt::ImCursorRectangle).toRectF().center()))
      << "the candidates stand at the caret";

  drag({215, 115}, {21, 115});
  QInputMethodEvent word;
  word.setCommitString("改期");
  send(std::move(word));
  send(QKeyEvent(QEvent::KeyPress, Qt::Key_Exclam, Qt::NoModifier, "!"));
  EXPECT_EQ(field->text(), "改期!");
}

// What a first click or key brings up stands there for the second one before the program gets to that.
TEST_F(DesktopEvents, ADoubleClickStaysOneThoughTheProgramStoodStillInIt) {
  struct Question : Window {
    std::function<void()> answer;
    bool keyPressed(const QKeyEvent&) override { return answer(), true; }
  };
  const QPointF place = pixelOf({60, 120});
  const auto press = [&](bool byKey, quint64 stamp) {
    QKeyEvent key(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier);
    QMouseEvent down(QEvent::MouseButtonPress, place, place, Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
    QMouseEvent up(QEvent::MouseButtonRelease, place, place, Qt::LeftButton, Qt::NoButton, Qt::NoModifier);
    for (QInputEvent* event : byKey ? QList<QInputEvent*>{&key} : QList<QInputEvent*>{&down, &up}) {
      event->setTimestamp(stamp);
      QCoreApplication::sendEvent(&screen, event);
    }
  };
  for (const bool byKey : {false, true}) {
    int answers = 0;
    const auto first = std::make_shared<Question>(), second = std::make_shared<Question>();
    first->answer = [&] { second->makeKeyAndVisible(); };
    second->answer = [&] { ++answers; };
    for (const auto& question : {first, second}) {
      const auto button = std::make_shared<Button>(QRectF(20, 100, 80, 40));
      button->addAction(ControlEvent::kTouchUpInside, [&answer = question->answer](Control&) { answer(); });
      question->addSubview(button);
    }
    first->makeKeyAndVisible();

    press(byKey, 5000);
    EXPECT_FALSE(second->isHidden());
    phone.advance(1);
    press(byKey, 5150);
    EXPECT_EQ(answers, 0);
    phone.advance(1);
    press(byKey, 7000);
    EXPECT_EQ(answers, 1);
  }
}

TEST_F(DesktopEvents, WheelAndTouchPadScrollByPointsAndZoomAroundThePointer) {
  const auto scroll = std::make_shared<ScrollView>(QRectF(0, 0, 320, 480));
  const auto page = std::make_shared<View>(QRectF(0, 0, 320, 2000));
  scroll->addSubview(page);
  scroll->setContentSize(page->bounds().size());
  const auto delegate = std::make_shared<ScrollDelegate>();
  delegate->viewForZooming = [&](ScrollView&) { return page.get(); };
  scroll->setDelegate(delegate);
  scroll->setMaximumZoomScale(2);
  phone.show(scroll);
  const QPointF pointer(100, 200);

  const QPointF beside(-20, 200);
  for (const QPointF& place : {pointer, beside})
    wheel(place, {}, {0, -120}, Qt::NoModifier, Qt::NoScrollPhase);
  phone.advance(1);
  EXPECT_NEAR(scroll->contentOffset().y(), 120, 0.5);
  for (const auto phase : {Qt::ScrollBegin, Qt::ScrollUpdate, Qt::ScrollMomentum})
    wheel(pointer, {0, -20}, {0, -120}, Qt::NoModifier, phase);
  EXPECT_NEAR(scroll->contentOffset().y(), 140, 0.5) << "the pad's own momentum doesn't count";
  wheel(pointer, {}, {}, Qt::NoModifier, Qt::ScrollEnd);
  phone.advance(5);
  const double top = scroll->contentOffset().y();
  EXPECT_GT(top, 150) << "thrown";

  wheel(pointer, {}, {0, 1200}, Qt::ControlModifier, Qt::NoScrollPhase);
  phone.advance(1);
  EXPECT_DOUBLE_EQ(scroll->zoomScale(), 2);
  const QPointF spot = phone.window->convert(pointer, page.get());
  EXPECT_NEAR(spot.x(), 100, 0.5);
  EXPECT_NEAR(spot.y(), top + 200, 0.5);
}

TEST_F(DesktopEvents, FingersTapAndPinchAndLetGoWhenTheDesktopTakesThem) {
  const auto scroll = std::make_shared<ScrollView>(QRectF(0, 200, 320, 300));
  const auto page = std::make_shared<View>(scroll->bounds());
  scroll->addSubview(page);
  scroll->setContentSize(page->bounds().size());
  const auto delegate = std::make_shared<ScrollDelegate>();
  delegate->viewForZooming = [&](ScrollView&) { return page.get(); };
  scroll->setDelegate(delegate);
  scroll->setMaximumZoomScale(10);
  phone.show(scroll);
  const auto button = std::make_shared<Button>();
  button->setFrame({20, 100, 40, 30});
  int taps = 0;
  button->addAction(ControlEvent::kTouchUpInside, [&](Control&) { ++taps; });
  phone.show(button);
  screen.show();
  phone.settle();
  const std::unique_ptr<QPointingDevice> glass(QTest::createTouchDevice());
  const auto fingers = [&] { return QTest::touchEvent(screen.windowHandle(), glass.get()); };
  const auto at = [](double x, double y) { return pixelOf({x, y}).toPoint(); };

  fingers().press(0, at(40, 115));
  fingers().release(0, at(40, 115));
  EXPECT_EQ(taps, 1);

  fingers().press(0, at(100, 300));
  fingers().stationary(0).press(1, at(140, 300));
  for (const double x : {160, 180, 220}) fingers().stationary(0).move(1, at(x, 300));
  const double scale = scroll->zoomScale();
  fingers().stationary(0).move(1, at(280, 300));
  EXPECT_NEAR(scroll->zoomScale() / scale, 1.5, 0.01);
  fingers().release(0, at(100, 300)).release(1, at(280, 300));
  phone.advance(1);

  fingers().press(0, at(40, 115));
  EXPECT_TRUE(button->isHighlighted());
  send(QTouchEvent(QEvent::TouchCancel, glass.get()));  // as Qt sends it: without points
  EXPECT_FALSE(button->isHighlighted());
  fingers().release(0, at(40, 115));
  EXPECT_EQ(taps, 1);
}
