#include "platform/device/desktop_lock.h"

#include <QDBusConnection>

DesktopLock::DesktopLock(std::function<void(bool)> changed) : changed_(std::move(changed)) {
  // One signal, which each family of desktops sends under a name of its own.
  for (const char* desktop : {"freedesktop", "gnome", "cinnamon", "mate", "xfce"}) {
    QDBusConnection::sessionBus().connect({}, {}, QString("org.%1.ScreenSaver").arg(desktop), "ActiveChanged",
                                          this, SLOT(activeChanged(bool)));
  }
}

void DesktopLock::activeChanged(bool isActive) { changed_(isActive); }
