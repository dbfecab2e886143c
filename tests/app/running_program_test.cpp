#include "app/running_program.h"

#include "support/print_qt.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <thread>

TEST(RunningProgram, GetsWhatALaterStartWasToOpen) {
  EXPECT_FALSE(running_program::takes({"first"})) << "nobody is there";
  bool isTaken = true;
  std::thread later([&isTaken] {
    for (const QStringList& addresses : {QStringList("yarrowenw://person?陈默&7"), QStringList()}) {
      isTaken = running_program::takes(addresses) && isTaken;
    }
  });
  // The second start may come before the first one has launched.
  QList<QStringList> calls;
  running_program::answer([&calls](const QStringList& addresses) { calls.append(addresses); });
  QElapsedTimer time;
  for (time.start(); calls.size() < 2 && time.elapsed() < 5000;) {
    QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents | QEventLoop::AllEvents, 20);
  }
  later.join();
  EXPECT_TRUE(isTaken);
  EXPECT_EQ(calls, (QList<QStringList>{{"yarrowenw://person?陈默&7"}, {}}));
}
