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

// When the program ends first, the desktop takes back the wish by itself.
DesktopAwake::DesktopAwake()
    : wish_(new QDBusPendingCallWatcher(
          QDBusConnection::sessionBus().asyncCall(
              screenSaver("Inhibit") << QGuiApplication::applicationDisplayName() << QString("播放")),
          qApp)) {}

DesktopAwake::~DesktopAwake() {
  const auto takeBack = [](QDBusPendingCallWatcher* wish) {
    const QDBusPendingReply<quint32> number = *wish;
    if (number.isValid()) QDBusConnection::sessionBus().send(screenSaver("UnInhibit") << number.value());
    wish->deleteLater();
  };
  if (wish_->isFinished()) {
    takeBack(wish_);
  } else {
    QObject::connect(wish_, &QDBusPendingCallWatcher::finished, takeBack);
  }
}
