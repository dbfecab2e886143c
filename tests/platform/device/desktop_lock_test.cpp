#include "platform/device/desktop_lock.h"

#include "support/desktop_bus.h"

#include <QDBusMessage>

TEST(DesktopLock, HearsFromEveryFamilyOfDesktops) {
  DesktopBus& bus = DesktopBus::shared();
  if (!bus.isThere) GTEST_SKIP() << "no dbus-daemon";
  QList<bool> heard;
  const DesktopLock lock([&heard](bool isLocked) { heard.append(isLocked); });
  const auto tell = [&](const char* path, const char* interface, bool isActive) {
    bus.connection.send(QDBusMessage::createSignal(path, interface, "ActiveChanged") << isActive);
  };
  // The wish to hear of it is on its way to the bus.
  EXPECT_TRUE(DesktopBus::wait([&] {
    tell("/org/gnome/ScreenSaver", "org.gnome.ScreenSaver", true);
    return !heard.isEmpty();
  }));
  tell("/org/freedesktop/ScreenSaver", "org.freedesktop.ScreenSaver", false);
  EXPECT_TRUE(DesktopBus::wait([&] { return !heard.last(); }));
  EXPECT_TRUE(heard.first());
}
