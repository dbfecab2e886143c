#include "utilities/files.h"

#include "platform/base/folders.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

TEST(AccountFiles, LieInTheDocumentsFolderWhateverTheCurrentFolderIs) {
  const QString documents = files::applicationDocumentsDirectory();
  EXPECT_EQ(files::fullPathOfFile("a/b.png"), documents + "a/b.png");
  EXPECT_EQ(files::fullPathOfFile("/x/y"), "/x/y");
  EXPECT_TRUE(files::fullPathOfFile("").isNull());
  EXPECT_TRUE(files::fullPathOfFile("../conf/server.plist").isNull());
  EXPECT_TRUE(files::directory(files::SystemFolder::kCaches).endsWith("Caches"));
}

TEST(AccountFiles, AreMadeOnceMovedOnceAndRemoved) {
  EXPECT_FALSE(files::createFile("new/a", "1")) << "parents are the caller's";
  EXPECT_TRUE(files::createFolder("new/deeper"));
  EXPECT_TRUE(files::createFolder("new/deeper"));
  EXPECT_TRUE(files::createFile("new/a", "1"));
  EXPECT_TRUE(files::createFile("new/a", "two"));
  EXPECT_EQ(files::fileSize("new/a"), 1u);
  EXPECT_FALSE(files::createFolder("new/a"));
  EXPECT_EQ(QDir(files::fullPathOfFile("new")).entryList(QDir::Files), QStringList{"a"})
      << "something is left over";

  EXPECT_TRUE(files::createFile("new/b"));
  EXPECT_FALSE(files::moveFrom("new/a", "new/b"));
  EXPECT_TRUE(files::moveFrom("new/a", "new/deeper/a"));
  EXPECT_FALSE(files::fileExist("new/a"));
  EXPECT_FALSE(files::moveFrom("new/a", "new/c"));

  EXPECT_TRUE(files::deleteFiles({"new/missing", "new/b"}));
  EXPECT_FALSE(files::fileExist("new/b"));
  EXPECT_TRUE(files::deleteFolder("new"));
  EXPECT_FALSE(files::fileExist("new"));
  EXPECT_EQ(files::fileSize("new/a"), 0u);
}

TEST(AccountFiles, RemovingNeverTakesTheDocumentsFolderOrWhatALinkPointsTo) {
  ASSERT_TRUE(files::createFile("kept", "1"));
  QTemporaryDir outside;
  ASSERT_TRUE(files::createFile(outside.filePath("kept"), "1"));
  ASSERT_TRUE(files::createFolder("folder"));
  ASSERT_TRUE(QFile::link(outside.path(), files::fullPathOfFile("folder/link")));
  ASSERT_TRUE(QFile::link(outside.path(), files::fullPathOfFile("link")));
  ASSERT_TRUE(QFile::link(folders::home(), outside.filePath("home")));

  EXPECT_TRUE(files::deleteFile(""));
  for (const QString& path : {QString("."), QString("folder/.."), folders::documents() + "/", folders::home(),
                              outside.filePath("home/Documents")}) {
    EXPECT_FALSE(files::deleteFile(path)) << qPrintable(path);
  }
  EXPECT_TRUE(files::deleteFile("folder"));
  EXPECT_TRUE(files::deleteFile("link"));
  EXPECT_FALSE(files::fileExist("link"));
  EXPECT_TRUE(files::fileExist("kept"));
  EXPECT_TRUE(files::fileExist(outside.filePath("kept")));
}
