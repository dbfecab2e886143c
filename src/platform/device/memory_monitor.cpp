#include "platform/device/memory_monitor.h"

#include "platform/base/notification_center.h"
#include "platform/views/tree/application_notices.h"

#include <QDBusConnection>

MemoryMonitor::MemoryMonitor() {
  // The system's own monitor, and the portal that speaks for it where the program can't reach that.
  QDBusConnection::systemBus().connect({}, {}, "org.freedesktop.LowMemoryMonitor", "LowMemoryWarning", this,
                                       SLOT(lowMemoryWarning()));
  QDBusConnection::sessionBus().connect({}, {}, "org.freedesktop.portal.MemoryMonitor", "LowMemoryWarning",
                                        this, SLOT(lowMemoryWarning()));
}

void MemoryMonitor::lowMemoryWarning() { postNotification(kApplicationDidReceiveMemoryWarningNotification); }
