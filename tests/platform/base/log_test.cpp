#include "platform/base/files.h"
#include "platform/base/manual_clock.h"
#include "platform/base/rolling_log.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QRegularExpression>
#include <QTemporaryDir>

namespace {

struct Screen {
  static void show(std::function<void()> block) { block(); }
  QString* draw(const QString& text) {
    logError(text);
    return nullptr;
  }
};

QStringList logNames(const QTemporaryDir& folder) { return QDir(folder.path()).entryList(QDir::Files); }

}  // namespace

TEST(RollingLog, WritesWhoSaidWhatAndWhere) {
  ManualClock clock(1709647629.456);
  QTemporaryDir folder;
  setLogWriter(std::make_shared<RollingLog>(folder.path()));
  Screen().draw("a");
  Screen::show([] { logVerbose("b"); });
  setLogWriter(nullptr);
  const QString text = QString::fromUtf8(*files::read(folder.filePath(logNames(folder).value(0))));
  EXPECT_TRUE(
      QRegularExpression(R"(^\d+ 2024/03/0\d \d\d:\d\d:09:456 \[ERROR\] log_test\.cpp \| draw @ \d+ \|  a\n)")
          .match(text)
          .hasMatch())
      << qPrintable(text);
  EXPECT_TRUE(text.endsWith("|  b\n") && text.contains("[VERBOSE] log_test.cpp | TestBody @ "))
      << qPrintable(text);
}

TEST(RollingLog, StartsANewFileEachDayAndWhenFullAndKeepsTheNewest) {
  ManualClock clock;
  QTemporaryDir folder;
  const RollingLog::Limits limits{86400, 1000, 3};
  auto start = [&] { setLogWriter(std::make_shared<RollingLog>(folder.path(), limits)); };
  start();
  logInfo("first");
  clock.advance(86000);
  start();  // goes on in the same file
  logInfo("second");
  EXPECT_EQ(logNames(folder).size(), 1);
  clock.advance(500);
  logInfo("third");
  ASSERT_EQ(logNames(folder).size(), 2);
  EXPECT_TRUE(files::read(folder.filePath(logNames(folder).last()))->endsWith("third\n"));
  for (int i = 0; i < 10; ++i) logInfo(QString(700, 'x'));  // all at the same moment
  logInfo(QString(5000, 'y'));
  logInfo("last");
  setLogWriter(nullptr);
  const QStringList names = logNames(folder);
  EXPECT_EQ(names.size(), 3);
  for (const QString& name : names) EXPECT_LE(QFileInfo(folder.filePath(name)).size(), 1000);
  EXPECT_TRUE(files::read(folder.filePath(names.last()))->endsWith("last\n"));
}
