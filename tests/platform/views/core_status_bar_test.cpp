#include "platform/base/user_defaults.h"
#include "platform/views/bars/status_bar.h"
#include "platform/views/tree/screen.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>
#include <QGuiApplication>
#include <QProcess>
#include <QScreen>
#include <QTemporaryFile>
#include <QWindow>

namespace {

// The present test once more, on a desktop that only a process of its own has.
void runAgainWith(const QString& setting) {
  const QString name = testing::UnitTest::GetInstance()->current_test_info()->name();
  EXPECT_EQ(QProcess::execute("env", {setting, QCoreApplication::applicationFilePath(),
                                      "--gtest_filter=*." + name, "--gtest_brief=1"}),
            0);
}

void runAgainWithMonitors(const QByteArray& monitors) {
  QTemporaryFile desktop;
  ASSERT_TRUE(desktop.open());
  desktop.write(R"({"screens": [)" + monitors + "]}");
  desktop.close();
  runAgainWith("QT_QPA_PLATFORM=offscreen:configfile=" + desktop.fileName());
}

QString here() {
  const QSize all = QGuiApplication::primaryScreen()->virtualSize();
  return QString("-%1x%2").arg(all.width()).arg(all.height());
}

void forgetSizes() {
  for (const QString& key : {"screenWidth", "screenHeight"}) {
    for (const QString& place : {QString(), here()}) UserDefaults::standard().remove(key + place);
  }
}

TEST(StatusBar, ShowsTheTimeAboveEverythingAndTakesNoTouches) {
  ScreenDriver phone;
  phone.clock.setSince1970(1709647629);
  const QString now = phone.clock.now().toString("HH:mm");
  const auto below = std::make_shared<View>(QRectF(0, 0, 320, 20));
  phone.show(below);
  Screen screen;
  screen.show();
  StatusBar& bar = StatusBar::shared();
  EXPECT_TRUE(phone.shows(now));
  phone.advance(60);
  EXPECT_FALSE(phone.shows(now));
  screen.setLocked(true);
  phone.clock.setSince1970(1709647629 + 15 * 3600);  // the computer has slept
  screen.setLocked(false);
  EXPECT_TRUE(phone.shows(phone.clock.now().toString("HH:mm")));
  EXPECT_EQ(bar.frame(), QRectF(0, 0, 320, 20));
  bar.setHidden(true, true);
  EXPECT_TRUE(bar.frame().isEmpty());
  phone.advance(0.3);
  EXPECT_FALSE(phone.shows(phone.clock.now().toString("HH:mm")));
  bar.setHidden(false);
}

TEST(ScreenWidget, ComesBackAsBigAsItWasWithoutBlackSides) {
  {
    ScreenDriver phone;
    Screen screen;
    screen.show();
    screen.resize(700, 710);  // the desktop has put it beside another window
    phone.advance(1);
  }
  UserDefaults::standard().set("screenHeight", 450);  // on a laptop's own screen, later
  EXPECT_EQ(Screen().size(), QSize(400, 710));
  forgetSizes();
}

// A laptop leaves its desk, or is connected to a projector.
TEST(ScreenWidget, FollowsTheMonitorsWhileItIsOpen) {
  QScreen& monitor = *QGuiApplication::primaryScreen();
  ScreenDriver phone;
  const auto setSizeHere = [&](const QVariant& width, const QVariant& height) {
    UserDefaults::standard().set("screenWidth" + here(), width);
    UserDefaults::standard().set("screenHeight" + here(), height);
    monitor.virtualGeometryChanged(monitor.virtualGeometry());
    phone.advance(1);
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
  phone.advance(1);
  monitor.virtualGeometryChanged(monitor.virtualGeometry());
  phone.advance(1);
  EXPECT_EQ(screen.size(), QSize(700, 500)) << "other news of the monitors";
  forgetSizes();
}

// Else a film on a small projector would leave a small window on the desk.
TEST(ScreenWidget, KeepsNoSizeThatItHasByBeingMaximisedAndRestored) {
  ScreenDriver phone;
  Screen screen;
  screen.show();
  phone.advance(1);
  const QSize size = screen.size();
  const auto isSizeKept = [&] {
    phone.advance(1);
    return UserDefaults::standard().value("screenWidth").isValid();
  };
  screen.resize(QGuiApplication::primaryScreen()->availableSize());
  screen.setWindowState(Qt::WindowMaximized);  // many desktops tell it after the size
  EXPECT_FALSE(isSizeKept());
  screen.resize(size);
  EXPECT_FALSE(isSizeKept());
}

// A sharp monitor may be told to have twice the room that it has.
TEST(ScreenWidget, HasNoBlackSidesWhereTheDesktopCutsItsHeight) {
  UserDefaults& defaults = UserDefaults::standard();
  ScreenDriver phone;
  Screen screen;
  screen.show();
  screen.resize(screen.width(), 600);
  phone.advance(1);
  EXPECT_EQ(screen.size(), QSize(287, 510));
  EXPECT_FALSE(defaults.has("screenWidth")) << "other monitors have room for more";

  phone.advance(10);
  screen.resize(287, 450);  // the user's own wish
  phone.advance(1);
  EXPECT_EQ(screen.size(), QSize(287, 450));
  EXPECT_EQ(defaults.value("screenHeight"), 450);
  forgetSizes();
}

TEST(ScreenWidget, DoesNotShrinkWithEachStartWhereTheDesktopLeavesOutARowOfPixels) {
  ScreenDriver phone;
  Screen screen;
  screen.show();
  const QSize rounded = screen.size() - QSize(0, 1);
  screen.resize(rounded);
  phone.advance(2);
  EXPECT_EQ(screen.size(), rounded);
  EXPECT_FALSE(UserDefaults::standard().has("screenHeight" + here()));
}

TEST(ScreenWidget, IsAsLowAsItsEdgeIsDraggedRightAfterTheStart) {
  ScreenDriver phone;
  Screen screen;
  screen.show();
  const QSize wanted = screen.size() - QSize(0, 100);
  for (const int rest : {90, 40, 0}) screen.resize(wanted + QSize(0, rest));
  phone.advance(1);
  EXPECT_EQ(screen.size(), wanted);
  forgetSizes();
}

TEST(ScreenWidget, IsAsBigAsItWasOnTheMonitorWhereItOpensThoughTheFirstIsSmall) {
  if (QGuiApplication::screens().size() < 2) {
    return runAgainWithMonitors(R"({"name": "1", "x": 0, "y": 0, "width": 1366, "height": 768},
                                   {"name": "2", "x": 1366, "y": 0, "width": 1920, "height": 1200})");
  }
  QScreen* const laptop = QGuiApplication::screens()[0];
  QScreen* const desk = QGuiApplication::screens()[1];
  ScreenDriver phone;
  const auto show = [&](Screen& screen) {
    screen.show();
    EXPECT_LT(screen.height(), 768);
    screen.windowHandle()->setScreen(desk);
    phone.advance(1);
  };
  {
    Screen screen;
    show(screen);
    EXPECT_LT(screen.height(), 768) << "nobody has asked for more";
    screen.resize(560, 994);
    phone.advance(1);
    laptop->virtualGeometryChanged(laptop->virtualGeometry());  // a projector is connected
    phone.advance(1);
    EXPECT_EQ(screen.height(), 994);
  }
  Screen screen;
  show(screen);
  EXPECT_EQ(screen.size(), QSize(560, 994));

  screen.windowHandle()->setScreen(laptop);  // it has left the desk,
  screen.resize(320, 568);
  UserDefaults::standard().set("screenWidth-3286x1200", 560);
  UserDefaults::standard().set("screenHeight-3286x1200", 994);
  laptop->virtualGeometryChanged(laptop->virtualGeometry());  // and comes back
  phone.advance(1);
  EXPECT_LT(screen.height(), 768);
  screen.windowHandle()->setScreen(desk);
  phone.advance(1);
  EXPECT_EQ(screen.size(), QSize(560, 994));

  screen.windowHandle()->setScreen(laptop);  // it is dragged there,
  phone.advance(1);
  EXPECT_LT(screen.height(), 768) << "the field for texts lies below the monitor";
  screen.windowHandle()->setScreen(desk);  // and back
  phone.advance(1);
  EXPECT_EQ(screen.size(), QSize(560, 994));
}

// A desktop may open the program while the monitor is still off, and a window without a size never appears.
TEST(ScreenWidget, HasASizeBeforeTheMonitorIsSwitchedOn) {
  if (!QGuiApplication::primaryScreen()->size().isEmpty())
    return runAgainWithMonitors(R"({"name": "off", "x": 0, "y": 0, "width": 0, "height": 0})");
  EXPECT_GE(Screen().width(), 240);
}

TEST(ScreenWidget, FitsOnADesktopWithVeryLargeLetters) {
  if (!qEnvironmentVariableIsSet("QT_SCALE_FACTOR")) return runAgainWith("QT_SCALE_FACTOR=2");
  Screen screen;
  screen.show();
  EXPECT_LT(screen.height(), QGuiApplication::primaryScreen()->availableSize().height());
}

}  // namespace
