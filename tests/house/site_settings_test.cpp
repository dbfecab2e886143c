#include "platform/base/files.h"
#include "support/project_folders.h"

#include <gtest/gtest.h>

#include <QDirIterator>
#include <QRegularExpression>

TEST(House, EverySiteSettingIsDescribed) {
  const QString described = files::read(project_folders::source() + "/docs/site-settings.md").value();
  const QRegularExpression declaration(R"re(^[\w ]*SiteSetting \w+\s*\{\s*"(\w+)")re",
                                       QRegularExpression::MultilineOption);
  QDirIterator it(project_folders::source() + "/src", {"*.h", "*.cpp"}, QDir::Files,
                  QDirIterator::Subdirectories);
  while (it.hasNext()) {
    const QString text = files::read(it.next()).value();
    for (const auto& match : declaration.globalMatch(text)) {
      EXPECT_TRUE(described.contains('`' + match.captured(1) + '`')) << match.captured(1).toStdString();
    }
  }
}
