#include "platform/base/files.h"
#include "support/print_qt.h"
#include "support/project_folders.h"

#include <gtest/gtest.h>

#include <QDirIterator>
#include <QRegularExpression>
#include <QSet>

TEST(House, EverySiteSettingIsDescribedAndNoOther) {
  const QString page = files::read(project_folders::source() + "/docs/site-settings.md").value();
  QSet<QString> described, declared;
  for (const auto& row : QRegularExpression(R"(\n\| `(\w+)` \|)").globalMatch(page))
    described << row.captured(1);
  const QRegularExpression declaration(R"re(^[\w ]*SiteSetting \w+\s*\{\s*"(\w+)")re",
                                       QRegularExpression::MultilineOption);
  QDirIterator it(project_folders::source() + "/src", {"*.h", "*.cpp"}, QDir::Files,
                  QDirIterator::Subdirectories);
  while (it.hasNext()) {
    const QString text = files::read(it.next()).value();
    for (const auto& match : declaration.globalMatch(text)) declared << match.captured(1);
  }
  ASSERT_FALSE(declared.isEmpty());
  EXPECT_EQ((declared - described).values(), QStringList());
  EXPECT_EQ((described - declared).values(), QStringList());
}
