#include "platform/views/motion/sight.h"

#include "platform/base/timer_list.h"
#include "platform/views/controls/spinner.h"
#include "platform/views/editing/text_field.h"
#include "platform/views/motion/animation.h"
#include "platform/views/tree/image_view.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>

TEST(Sight, WhatMovesWithoutEndWakesNobodyWhileItIsUnseenAndGoesOnAfterwards) {
  ScreenDriver phone;
  const auto spinner = std::make_shared<Spinner>(Spinner::Kind::kWhite);
  const auto picture = std::make_shared<ImageView>(QRectF(0, 50, 20, 20));
  const auto field = std::make_shared<TextField>(QRectF(0, 100, 100, 30));
  for (const auto& view : std::vector<std::shared_ptr<View>>{spinner, picture, field}) phone.show(view);
  spinner->startAnimating();
  picture->setAnimationImages({QImage(2, 2, QImage::Format_RGB32), QImage(2, 2, QImage::Format_RGB32)}, 0.2);
  picture->startAnimating();
  field->becomeFirstResponder();
  animate({.duration = 1, .repeats = true}, [&] { picture->setAlpha(0.5); });
  int steps = 0;
  const Timer own = Timer::repeating(
      0.1, [&] { ++steps; }, sight::queue());

  sight::setSeen(false);
  bool hasEnded = false;
  animate(
      {0.3}, [&] { field->setAlpha(0.5); }, [&](bool) { hasEnded = true; });
  phone.advance(3);
  EXPECT_TRUE(hasEnded);
  EXPECT_EQ(steps, 0);
  EXPECT_FALSE(TimerList::shared().nextDeadline());
  sight::setSeen(true);
  phone.advance(1);
  EXPECT_GE(steps, 10);
}
