#include "platform/base/files.h"
#include "support/file_server_disk.h"
#include "support/full_disk.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

TEST(Files, TurnNamesFromOutsideIntoNamesForTheDisk) {
  const std::pair<QString, QString> names[] = {
      {"report.pdf", "report.pdf"},
      {"../../../conf/accountPlist.plist", "accountPlist.plist"},
      {"C:\\users\\a\\图片.png", "图片.png"},
      {"a\nb\x01.txt", "ab.txt"},
      {QString("a") + QChar(0x202E) + "gpj.exe", "agpj.exe"},
      {QString("a") + QChar(0x200D) + "👨‍👩‍👧❤️‍🔥.jpg",
       "a👨‍👩‍👧❤️‍🔥.jpg"},
      {"نامه\u200Cها.pdf", "نامه\u200Cها.pdf"},
      {"", "file"},
      {"..", "file"},
      {"folder/", "file"},
      {"..\n", "file"},
      {".profile", ".profile"},
  };
  for (const auto& [name, safe] : names) EXPECT_EQ(files::safeFileName(name), safe) << qPrintable(name);
}

TEST(Files, CutLongNamesBeforeTheExtensionAndBetweenCharacters) {
  QTemporaryDir folder;
  for (const QString& letter : {QString("a"), QString("文"), QString("😀"), QString("a😀")}) {
    const QString safe = files::safeFileName(letter.repeated(300) + ".docx");
    EXPECT_TRUE(safe.endsWith(".docx"));
    EXPECT_LE(safe.toUtf8().size(), 200);
    EXPECT_GT(safe.toUtf8().size(), 190);
    EXPECT_EQ(QString::fromUtf8(safe.toUtf8()), safe) << "half a character is left";
    EXPECT_TRUE(files::writeAtomically(folder.filePath("4294967295-" + safe + "(12).tmp"), "x"));
  }
  EXPECT_LE(files::safeFileName("a." + QString("文").repeated(300)).toUtf8().size(), 200);
}

TEST(Files, KeepPathsInsideTheirFolder) {
  EXPECT_EQ(files::pathInside("/home/d", "a/./b//c.png"), "/home/d/a/b/c.png");
  EXPECT_EQ(files::pathInside("/home/d/", "a/../b"), "/home/d/b");
  for (const QString& path : {QString(), QString("/etc/passwd"), QString("../d2/x"), QString("a/../../x"),
                              QString("a") + QChar(0) + "b"}) {
    EXPECT_TRUE(files::pathInside("/home/d", path).isNull()) << qPrintable(path);
  }
}

TEST(WritingAFile, LeavesTheOldOneWhenTheDiskIsFull) {
  const QTemporaryDir folder;
  const QString path = folder.filePath("accounts");
  ASSERT_TRUE(files::writeAtomically(path, "old"));
  EXPECT_FALSE((FullDisk(), files::writeAtomically(path, "newer")));
  EXPECT_FALSE((FileServerDisk(true), files::writeAtomically(path, "newer")));
  EXPECT_EQ(QFileInfo(path).size(), 3);
}
