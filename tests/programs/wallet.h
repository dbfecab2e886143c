#pragma once

#include "support/desktop_bus.h"

#include <QDBusMessage>
#include <QDBusVirtualObject>
#include <QTimer>

// KDE's wallet, closed and empty. It answers once its user has opened it, which the bus doesn't wait for.
class Wallet : public QDBusVirtualObject {
 public:
  Wallet() {
    QDBusConnection& connection = DesktopBus::shared().connection;
    isThere = connection.registerVirtualObject("/modules/kwalletd5", this) &&
              connection.registerService("org.kde.kwalletd5");
  }

  QString introspect(const QString&) const override { return {}; }
  bool handleMessage(const QDBusMessage& call, const QDBusConnection& from) override {
    const auto reply = [&](const QVariant& value) { return from.send(call.createReply(value)); };
    if (call.member() == "networkWallet") return reply("kdewallet");
    if (call.member() == "open") {
      wasAsked = true;
      if (isOpen) return reply(1);
      constexpr int kPatience = 1500;  // of the bus, in milliseconds; it really has 25 s
      QTimer::singleShot(kPatience, this, [call, from] {
        from.send(call.createErrorReply(QDBusError::NoReply, "The reply timeout expired"));
      });
      return true;
    }
    if (call.member() == "entryType") return reply(0);  // there is none
    if (call.member() != "writeEntry") return false;
    written = call.arguments()[3].toByteArray();
    return reply(0);
  }

  bool isThere = false, wasAsked = false, isOpen = false;
  QByteArray written;
};
