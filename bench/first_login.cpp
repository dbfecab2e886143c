#include "harness/bar.h"

#include <QCoreApplication>
#include <QProcess>
#include <QRandomGenerator>
#include <QTemporaryDir>

// Signing in for the first time to a company of 10,000 people in 500 departments, with the servers in another
// process: until everybody is in the store, and how long a hand on the screen has to wait meanwhile.

namespace {

constexpr char kPassword[] = "yunshan";
constexpr char kPeople[] = "10000";

struct Service {
  QProcess process;
  QString port;
  Service() {
    for (int attempt = 0; attempt < 10; ++attempt) {
      port = QString::number(QRandomGenerator::system()->bounded(24'000, 32'000));
      process.start(QCoreApplication::applicationDirPath() + "/../service/yarrowen-service",
                    {"--port", port, "--password", kPassword, "--people", kPeople});
      if (process.waitForReadyRead()) return;
      process.waitForFinished();
    }
    fail("the service doesn't start");
  }
  ~Service() {
    process.kill();
    process.waitForFinished();
  }
};

// One of the figures that the client prints.
double figure(int index) {
  static Service service;
  const QTemporaryDir home;
  QProcess client;
  client.start(QCoreApplication::applicationDirPath() + "/first_login",
               {home.path(), service.port, kPassword, "1003", "linyue@yunshan.example", kPeople});
  if (!client.waitForFinished(60000)) {
    client.kill();
    fail("not everybody is known after a minute");
  }
  return client.readAllStandardOutput().split(' ').value(index).trimmed().toDouble();
}

const Bar complete{"first_login.complete", 1, [] { return figure(0); }, [] { return 3.0; }, "s", 5};
const Bar stall{"first_login.longest_stall", 1, [] { return figure(1); }, [] { return 0.1; }, "s", 5};
const Bar tap{"first_login.longest_tap", 1, [] { return figure(2); }, [] { return 0.05; }, "s", 5};

}  // namespace
