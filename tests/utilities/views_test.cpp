#include "utilities/views.h"

#include "platform/views/touches/tap_gesture_recognizer.h"
#include "support/screen_driver.h"
#include "utilities/geometry.h"

#include <gtest/gtest.h>

TEST(Frame, ChangesOnlyWhatASetterNames) {
  View view({10, 20, 30, 40});
  frame::setMaxX(view, 100);
  frame::setMaxY(view, 100);
  EXPECT_EQ(view.frame(), QRectF(70, 60, 30, 40));
  frame::setWidth(view, 50);
  frame::setX(view, 5);
  frame::setCenterY(view, 50);
  frame::addY(view, 1);
  frame::addHeight(view, 9);
  EXPECT_EQ(view.frame(), QRectF(5, 31, 50, 49));
  EXPECT_EQ(frame::maxX(view), 55);
  EXPECT_EQ(frame::maxY(view), 80);
}

TEST(Views, AreHandedOutAgainByClassWithoutTheirPast) {
  struct Special : View {};
  ScreenDriver driver;
  auto special = std::make_shared<Special>();
  driver.show(special);
  special->setTag(7);
  special->addGestureRecognizer(std::make_shared<TapGestureRecognizer>());
  special->addGestureRecognizer(std::make_shared<TapGestureRecognizer>());
  views::prepareForReuse(special);
  EXPECT_EQ(special->superview(), nullptr);
  EXPECT_EQ(special->tag(), 0);
  EXPECT_TRUE(special->gestureRecognizers().empty());
  EXPECT_EQ(views::reuseView<View>(), nullptr);
  EXPECT_EQ(views::reuseView<Special>(), special);
  EXPECT_EQ(views::reuseView<Special>(), nullptr);
  views::prepareForReuse(special);
  views::emptyReusePool();
  EXPECT_EQ(views::reuseView<Special>(), nullptr);
}

TEST(Views, SwellAndComeToRestAlsoWhenTakenAway) {
  ScreenDriver driver;
  auto view = std::make_shared<View>(QRectF(100, 100, 100, 100));
  for (bool isTakenAway : {false, true}) {
    driver.show(view);
    views::showScaleAnimation(view, 0);
    EXPECT_DOUBLE_EQ(view->transform().m11(), 1.15);
    driver.advance(0.2);
    EXPECT_DOUBLE_EQ(view->transform().m11(), 0.92);
    if (isTakenAway) view->removeFromSuperview();
    driver.advance(0.3);
    EXPECT_EQ(view->frame(), QRectF(100, 100, 100, 100));
  }
  bool isDone = false;
  views::mimicKeyboardAnimations(nullptr, [&] { isDone = true; });
  EXPECT_FALSE(isDone);
  driver.advance(0.6);
  EXPECT_TRUE(isDone);
}
