#pragma once

#include "support/print_qt.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDBusConnection>
#include <QElapsedTimer>
#include <QProcess>

// A session bus of the tests' own, with a connection for the one who plays the desktop. One for the process:
// Qt keeps to the bus that it has found first.
class DesktopBus {
 public:
  static DesktopBus& shared() {
    static DesktopBus* bus = nullptr;
    if (!bus) {
      bus = new DesktopBus;
      qAddPostRoutine([] { delete bus; });  // a process can't be waited for without the application
    }
    return *bus;
  }
  ~DesktopBus() {
    daemon_.terminate();
    daemon_.waitForFinished();
  }

  static bool wait(const std::function<bool()>& isDone) {
    QElapsedTimer time;
    for (time.start(); !isDone() && time.elapsed() < 5000;) {
      QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents | QEventLoop::AllEvents, 20);
    }
    return isDone();
  }

  QDBusConnection connection{"none"};
  QByteArray address;
  bool isThere = false;

 private:
  DesktopBus() {
    daemon_.start("dbus-daemon", {"--session", "--nofork", "--print-address"});
    if (!daemon_.waitForReadyRead(5000)) return;
    address = daemon_.readLine().trimmed();
    qputenv("DBUS_SESSION_BUS_ADDRESS", address);
    connection = QDBusConnection::connectToBus(address, "desktop");
    isThere = connection.isConnected();
  }

  QProcess daemon_;
};
