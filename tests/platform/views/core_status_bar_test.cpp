#include "platform/base/user_defaults.h"
#include "platform/views/bars/status_bar.h"
#include "platform/views/tree/screen.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>
#include <QGuiApplication>
#include <QProcess>
#include <QScreen>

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

TEST(ScreenWidget, ComesBackAsBigAsItWasWithoutBlackSides) {
  const QSize all = QGuiApplication::primaryScreen()->virtualSize();
  const QString here = QString("-%1x%2").arg(all.width()).arg(all.height());
  UserDefaults& defaults = UserDefaults::standard();
  {
    Screen screen;
    screen.show();
    screen.resize(700, 710);  // the desktop has put it beside another window
  }
  defaults.set("screenHeight", 450);  // on a laptop's own screen, later
  EXPECT_EQ(Screen().size(), QSize(400, 710));
  for (const QString& key : {"screenWidth", "screenHeight"}) {
    for (const QString& place : {QString(), here}) defaults.remove(key + place);
  }
}

// A laptop leaves its desk, or is connected to a projector.
TEST(ScreenWidget, FollowsTheMonitorsWhileItIsOpen) {
  QScreen& monitor = *QGuiApplication::primaryScreen();
  const QString here =
      QString("-%1x%2").arg(monitor.virtualSize().width()).arg(monitor.virtualSize().height());
  UserDefaults& defaults = UserDefaults::standard();
  const auto setSizeHere = [&](const QVariant& width, const QVariant& height) {
    defaults.set("screenWidth" + here, width);
    defaults.set("screenHeight" + here, height);
    monitor.virtualGeometryChanged(monitor.virtualGeometry());
  };
  Screen screen;
  screen.show();
  screen.resize(640, 1136);
  setSizeHere({}, {});  // he has never been there
  EXPECT_LT(screen.height(), monitor.availableSize().height());
  EXPECT_NEAR(screen.width(), screen.height() * 320 / 568, 1);
  setSizeHere(320, 568);
  EXPECT_EQ(screen.size(), QSize(320, 568));

  screen.resize(700, 500);  // beside another window
  monitor.virtualGeometryChanged(monitor.virtualGeometry());
  EXPECT_EQ(screen.size(), QSize(700, 500)) << "other news of the monitors";
  for (const QString& key : {"screenWidth", "screenHeight"}) {
    for (const QString& place : {QString(), here}) defaults.remove(key + place);
  }
}

TEST(ScreenWidget, FitsOnADesktopWithVeryLargeLetters) {
  // Which only a process of its own has.
  if (!qEnvironmentVariableIsSet("QT_SCALE_FACTOR")) {
    const QString name = testing::UnitTest::GetInstance()->current_test_info()->name();
    EXPECT_EQ(QProcess::execute("env", {"QT_SCALE_FACTOR=2", QCoreApplication::applicationFilePath(),
                                        "--gtest_filter=*." + name, "--gtest_brief=1"}),
              0);
    return;
  }
  Screen screen;
  screen.show();
  EXPECT_LT(screen.height(), QGuiApplication::primaryScreen()->availableSize().height());
}

}  // namespace
