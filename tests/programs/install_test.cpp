#include "platform/base/files.h"
#include "support/built_client.h"
#include "support/built_service.h"
#include "support/print_qt.h"
#include "support/project_folders.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QImage>

namespace {

QString text(const QString& path) { return QString::fromUtf8(files::read(path).value_or("")); }

bool install(const QString& prefix) {
  return QProcess::execute("cmake", {"--install", project_folders::build(), "--prefix", prefix}) == 0;
}

}  // namespace

// xdg-open would take them for part of its name, and open no address of ours.
TEST(InstalledClient, StandsWithoutQuotesInItsEntryWhereItNeedsNone) {
  const QTemporaryDir folder;
  const QString prefix = QDir(folder.path()).canonicalPath();
  ASSERT_TRUE(install(prefix));
  EXPECT_TRUE(text(prefix + "/share/applications/yarrowenw.desktop")
                  .contains("Exec=" + prefix + "/bin/yarrowenw %u\n"));
}

TEST(InstalledClient, IsKnownToTheDesktopAndFindsItsModules) {
  const QTemporaryDir folder;
  const QString prefix = QDir(folder.path()).canonicalPath() + "/my programs";
  ASSERT_TRUE(install(prefix));

  const QString entry = prefix + "/share/applications/yarrowenw.desktop";
  EXPECT_EQ(QProcess::execute("desktop-file-validate", {entry}), 0);
  EXPECT_TRUE(text(entry).contains("Exec=\"" + prefix + "/bin/yarrowenw\" %u\n"));
  EXPECT_TRUE(text(prefix + "/share/applications/mimeinfo.cache")
                  .contains("x-scheme-handler/yarrowenw=yarrowenw.desktop"));
  const QImage icon(prefix + "/share/icons/hicolor/scalable/apps/yarrowenw.svg");
  ASSERT_FALSE(icon.isNull());
  EXPECT_GT(icon.pixelColor(25, 45).blue(), icon.pixelColor(25, 45).red() + 100)
      << "the bubble has its colour";
  EXPECT_EQ(QDir(prefix + "/lib/yarrowenw").entryList(QDir::Files),
            QDir(project_folders::build() + "/lib/yarrowenw").entryList(QDir::Files));

  const BuiltService service;
  BuiltClient client(service.port(), {}, prefix + "/bin/yarrowenw");
  client.signIn("linyue");
  // What has come while she was away makes a sound.
  EXPECT_TRUE(BuiltProgram::waitUntil(
      [&] { return client.hasLoaded(prefix + "/lib/yarrowenw/libyarrowen_sound.so"); }));
}
