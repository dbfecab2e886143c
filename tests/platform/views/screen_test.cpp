#include "platform/views/tree/screen.h"

#include "platform/base/notification_center.h"
#include "platform/views/tree/application_notices.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>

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
}
