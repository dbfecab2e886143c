#include "platform/views/motion/animation.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>

namespace {

struct AnimationTest : testing::Test {
  ScreenDriver phone;
  std::shared_ptr<View> view = std::make_shared<View>(QRectF(0, 0, 20, 20));
  QStringList ends;

  AnimationTest() {
    view->setBackgroundColor(Qt::red);
    phone.show(view);
  }
  std::function<void(bool)> end(const QString& name) {
    return [=, this](bool finished) { ends << name + (finished ? "+" : "-"); };
  }
};

TEST_F(AnimationTest, GettersAndTouchesTellTheTargetWhileThePictureFollows) {
  animate(
      {1, 0, Curve::kLinear},
      [&] {
        view->setFrame({200, 0, 20, 20});
      },
      end("move"));
  EXPECT_EQ(view->frame(), QRectF(200, 0, 20, 20));
  EXPECT_EQ(phone.window->hitTest({210, 10}), view.get());
  EXPECT_EQ(phone.pixel({10, 10}), Qt::red);
  phone.advance(0.5);
  EXPECT_EQ(phone.pixel({110, 10}), Qt::red);
  EXPECT_EQ(phone.pixel({10, 10}), Qt::white);
  EXPECT_TRUE(ends.isEmpty());
  phone.advance(0.51);
  EXPECT_EQ(phone.pixel({210, 10}), Qt::red);
  EXPECT_EQ(ends, QStringList("move+"));
}

TEST_F(AnimationTest, ANewRunStartsFromWhatIsShownAndEndsTheOldOne) {
  animate(
      {1, 0, Curve::kLinear},
      [&] {
        view->setCenter({210, 10});
      },
      end("there"));
  phone.advance(0.5);
  animate(
      {1, 0, Curve::kLinear},
      [&] {
        view->setCenter({10, 10});
      },
      end("back"));
  EXPECT_EQ(phone.pixel({110, 10}), Qt::red);
  phone.advance(0.5);
  EXPECT_EQ(ends, QStringList("there-"));
  EXPECT_EQ(phone.pixel({60, 10}), Qt::red);
  view->setCenter({300, 10});  // without animation: at once
  phone.settle();
  EXPECT_EQ(phone.pixel({300, 10}), Qt::red);
  EXPECT_EQ(ends, QStringList({"there-", "back-"}));
}

TEST_F(AnimationTest, TheCompletionComesInEveryCaseAndNeverAtOnce) {
  const auto check = [&](const QString& expected, double seconds = 0) {
    EXPECT_TRUE(ends.isEmpty()) << expected.toStdString();
    phone.advance(seconds);
    EXPECT_EQ(ends, QStringList(expected));
    ends.clear();
  };
  animate(
      {0}, [&] { view->setAlpha(0.5); }, end("no time"));
  check("no time+");
  animate(
      {1}, [] {}, end("nothing to do"));
  check("nothing to do+");
  animate(
      {0, 0.3}, [&] { view->setAlpha(1); }, end("delay only"));
  phone.advance(0.2);
  check("delay only+", 0.15);
  animate(
      {1}, [&] { view->setAlpha(0); }, end("left the screen"));
  view->removeFromSuperview();
  check("left the screen-");
  animate(
      {1}, [&] { view->setAlpha(1); }, end("not on the screen"));
  check("not on the screen+");
  phone.show(view);
  animate(
      {1}, [&] { view->setAlpha(0); }, end("destroyed"));
  view->removeFromSuperview();
  view.reset();
  check("destroyed-");
}

TEST_F(AnimationTest, AHalfTurnTurnsInsteadOfCollapsing) {
  view->setFrame({100, 100, 100, 20});
  animate({1, 0, Curve::kLinear}, [&] { view->setTransform(QTransform().rotateRadians(M_PI)); });
  phone.advance(0.5);
  EXPECT_EQ(phone.pixel({150, 65}), Qt::red);  // upright half-way
  EXPECT_EQ(phone.pixel({110, 110}), Qt::white);
}

TEST_F(AnimationTest, RepeatingRunsEndWithTheScreenAndBlocksInsideSwitchAnimationOff) {
  animate(
      {0.2, 0, Curve::kLinear, true, true},
      [&] {
        view->setFrame({100, 0, 20, 20});
        withoutAnimation([&] { view->setBackgroundColor(Qt::blue); });
      },
      end("pulse"));
  EXPECT_EQ(phone.pixel({10, 10}), Qt::blue);
  phone.advance(0.3);  // there and half-way back
  EXPECT_EQ(phone.pixel({60, 10}), Qt::blue);
  phone.advance(10);
  EXPECT_TRUE(ends.isEmpty());
  view->removeFromSuperview();
  phone.settle();
  EXPECT_EQ(ends, QStringList("pulse-"));
}

TEST_F(AnimationTest, ACrossDissolveFadesTheOldLookOut) {
  crossDissolve(
      view, 0.1, [&] { view->setBackgroundColor(Qt::blue); }, end("dissolve"));
  phone.advance(0.05);
  const QColor middle = phone.pixel({10, 10});
  EXPECT_GT(middle.red(), 50);
  EXPECT_GT(middle.blue(), 50);
  phone.advance(0.06);
  EXPECT_EQ(phone.pixel({10, 10}), Qt::blue);
  EXPECT_TRUE(view->subviews().empty());
  EXPECT_EQ(ends, QStringList("dissolve+"));
}

}  // namespace
