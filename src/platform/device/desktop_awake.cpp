#include "platform/device/desktop_awake.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingReply>
#include <QGuiApplication>

namespace {

QDBusMessage screenSaver(const QString& method) {
  return QDBusMessage::createMethodCall("org.freedesktop.ScreenSaver", "/org/freedesktop/ScreenSaver",
                                        "org.freedesktop.ScreenSaver", method);
}

}  // namespace

DesktopAwake::DesktopAwake()
    : wish_(QDBusConnection::sessionBus().asyncCall(
          screenSaver("Inhibit") << QGuiApplication::applicationDisplayName() << QString("播放"))) {}

DesktopAwake::~DesktopAwake() {
  // When the program ends first, the desktop takes back the wish by itself.
  auto* const answer = new QDBusPendingCallWatcher(wish_, qApp);
  QObject::connect(answer, &QDBusPendingCallWatcher::finished, [](QDBusPendingCallWatcher* answer) {
    const QDBusPendingReply<quint32> number = *answer;
    if (number.isValid()) QDBusConnection::sessionBus().send(screenSaver("UnInhibit") << number.value());
    answer->deleteLater();
  });
}
