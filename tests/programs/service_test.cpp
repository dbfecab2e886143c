#include "support/built_service.h"

#include <gtest/gtest.h>

#include <csignal>
#include <QDir>
#include <QTemporaryDir>

namespace {

// Programs that are started meanwhile put their temporary files here.
class TemporaryFiles : public testing::Test {
 protected:
  TemporaryFiles() { qputenv("TMPDIR", QFile::encodeName(folder.path())); }
  ~TemporaryFiles() override { before.isNull() ? qunsetenv("TMPDIR") : qputenv("TMPDIR", before); }

  QStringList found() const { return QDir(folder.path()).entryList(QDir::AllEntries | QDir::NoDotAndDotDot); }

  const QByteArray before = qgetenv("TMPDIR");
  const QTemporaryDir folder;
};

}  // namespace

TEST_F(TemporaryFiles, GoWithTheirServiceOrWhenTheNextOneStarts) {
  BuiltService running;
  const QStringList ofRunning = found();
  EXPECT_FALSE(ofRunning.isEmpty());
  std::optional<BuiltService> killed(std::in_place);
  const QStringList ofBoth = found();
  EXPECT_GT(ofBoth.size(), ofRunning.size());
  killed.reset();
  EXPECT_EQ(found(), ofBoth);

  BuiltService next;
  EXPECT_EQ(found().size(), ofBoth.size());
  for (const QString& name : ofRunning) EXPECT_TRUE(found().contains(name));
  EXPECT_TRUE(next.end(SIGTERM));
  EXPECT_EQ(found(), ofRunning);
  EXPECT_TRUE(running.end(SIGINT));
  EXPECT_EQ(found(), QStringList());
}
