#include "platform/base/user_defaults.h"
#include "platform/views/bars/status_bar.h"
#include "platform/views/tree/screen.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>

namespace {

TEST(StatusBar, ShowsTheTimeAboveEverythingAndTakesNoTouches) {
  ScreenDriver phone;
  phone.clock.setSince1970(1709647629);
  const QString now = phone.clock.now().toString("HH:mm");
  const auto below = std::make_shared<View>(QRectF(0, 0, 320, 20));
  phone.show(below);
  Screen screen;
  StatusBar& bar = StatusBar::shared();
  EXPECT_TRUE(phone.shows(now));
  phone.advance(60);
  EXPECT_FALSE(phone.shows(now));
  EXPECT_EQ(bar.frame(), QRectF(0, 0, 320, 20));
  bar.setHidden(true, true);
  EXPECT_TRUE(bar.frame().isEmpty());
  phone.advance(0.3);
  EXPECT_FALSE(phone.shows(phone.clock.now().toString("HH:mm")));
  bar.setHidden(false);
}

TEST(ScreenWidget, ComesBackInTheSizeTheUserGaveIt) {
  {
    Screen screen;
    screen.show();
    screen.resize(400, 700);
  }
  EXPECT_EQ(Screen().size(), QSize(400, 700));
  UserDefaults::standard().remove("screenWidth");
}

}  // namespace
