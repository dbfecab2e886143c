#include "app/running_program.h"

#include "platform/base/folders.h"
#include "support/print_qt.h"
#include "support/test_home.h"

#include <gtest/gtest.h>
#include <sys/file.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QFile>
#include <QTemporaryDir>
#include <thread>

TEST(RunningProgram, GetsWhatALaterStartWasToOpen) {
  using enum running_program::Start;
  EXPECT_EQ(running_program::start({"first"}), kFirst) << "nobody is there";
  const QString home = folders::home();
  const QTemporaryDir links;
  ASSERT_TRUE(QFile::link(home, links.filePath("home")));
  folders::setHome(links.filePath("home"));
  bool isTaken = true;
  std::thread later([&isTaken] {
    for (const QStringList& addresses : {QStringList("yarrowenw://person?陈默&7"), QStringList()}) {
      isTaken = running_program::start(addresses) == kTaken && isTaken;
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
  folders::setHome(home);
  EXPECT_TRUE(isTaken) << "also where a link leads to the home";
  EXPECT_EQ(calls, (QList<QStringList>{{"yarrowenw://person?陈默&7"}, {}}));
}

TEST(RunningProgram, IsNamedByItsComputerWhereTheHomeLiesOnAFileServer) {
  const TestHome home;
  QFile lock(home.path() + "/lock");
  ASSERT_TRUE(lock.open(QFile::WriteOnly) && flock(lock.handle(), LOCK_EX) == 0);
  lock.write("meeting-room");
  lock.flush();
  EXPECT_EQ(running_program::start({}), running_program::Start::kOutOfReach);
  EXPECT_EQ(running_program::computer(), "meeting-room");
}
