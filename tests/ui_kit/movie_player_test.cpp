#include "platform/views/tree/screen.h"
#include "support/screen_driver.h"
#include "ui_kit/alerts/overlay_window.h"
#include "ui_kit/navigation/direction_mp_movie_player_view_controller.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QMouseEvent>

// In a window that is maximised; what lies below a film keeps the phone's size.
TEST(MoviePlayer, FillsAWideWindowAndGivesItBack) {
  ScreenDriver phone;
  Screen screen;
  const auto host = std::make_shared<ViewController>();
  phone.show(host);
  host->view()->setBackgroundColor(Qt::white);
  const QRectF place = host->view()->frame();
  const auto player = std::make_shared<DirectionMPMoviePlayerViewController>("gone.mp4");
  host->presentViewController(player, true);
  phone.advance(1);
  for (const QSize size : {QSize(1000, 568), QSize(1136, 568)}) {
    screen.resize(size);
    screen.grab();
    EXPECT_EQ(player->player().view()->shownPixels(), size);
  }

  const QPoint done(40, 43);  // far beside the phone
  const auto clickDone = [&] {
    for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
      QMouseEvent event(type, done, done, Qt::LeftButton,
                        type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier);
      QCoreApplication::sendEvent(&screen, &event);
      phone.advance(0.02);
    }
    phone.advance(1);
  };
  EXPECT_NE(screen.grab().toImage().pixelColor(done), QColor(Qt::black));
  const auto lock = std::make_shared<OverlayWindow>();
  lock->setRootViewController(std::make_shared<ViewController>());
  lock->open(kWindowLevelAlert);
  clickDone();
  EXPECT_EQ(screen.grab().toImage().pixelColor(done), QColor(Qt::black));
  EXPECT_TRUE(host->presentedViewController());
  lock->setHidden(true);

  clickDone();
  EXPECT_FALSE(host->presentedViewController());
  EXPECT_EQ(host->view()->frame(), place);
  const QImage shown = screen.grab().toImage();
  EXPECT_EQ(shown.pixelColor(300, 300), QColor(Qt::black));
  EXPECT_EQ(shown.pixelColor(568, 300), QColor(Qt::white));
}
