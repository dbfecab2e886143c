#include "platform/device/memory_monitor.h"

#include "platform/base/notification_center.h"
#include "platform/views/tree/application_notices.h"
#include "support/desktop_bus.h"

#include <QDBusMessage>

TEST(MemoryMonitor, PassesOnTheDesktopsWarning) {
  DesktopBus& bus = DesktopBus::shared();
  if (!bus.isThere) GTEST_SKIP() << "no dbus-daemon";
  bool isWarned = false;
  const Observation warnings =
      observe(kApplicationDidReceiveMemoryWarningNotification, [&](const Notification&) { isWarned = true; });
  const MemoryMonitor monitor;
  // The wish to hear of it is on its way to the bus.
  EXPECT_TRUE(DesktopBus::wait([&] {
    bus.connection.send(QDBusMessage::createSignal("/org/freedesktop/portal/desktop",
                                                   "org.freedesktop.portal.MemoryMonitor", "LowMemoryWarning")
                        << QVariant::fromValue(uchar(50)));
    return isWarned;
  }));
}
