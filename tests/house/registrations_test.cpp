#include "support/print_qt.h"
#include "support/project_folders.h"

#include <gtest/gtest.h>

#include <QDirIterator>
#include <QRegularExpression>

// What is declared in one place and has to be entered in another.

namespace {

// What the pattern's first group finds in the sources whose paths match, each with one such path.
QMap<QString, QString> found(const QString& paths, const QString& pattern) {
  const QRegularExpression wanted(paths), expression(pattern, QRegularExpression::MultilineOption);
  const QDir source(project_folders::source() + "/src");
  QMap<QString, QString> all;
  for (QDirIterator it(source.path(), {"*.h", "*.cpp"}, QDir::Files, QDirIterator::Subdirectories);
       it.hasNext();) {
    QFile file(it.next());
    const QString path = source.relativeFilePath(file.fileName());
    if (!path.contains(wanted) || !file.open(QIODevice::ReadOnly)) continue;
    const QString code = QString::fromUtf8(file.readAll()).remove(QRegularExpression("//.*"));
    for (const auto& match : expression.globalMatch(code)) all.insert(match.captured(1), path);
  }
  EXPECT_FALSE(all.isEmpty()) << pattern.toStdString();
  return all;
}

QStringList without(const QMap<QString, QString>& all, const QMap<QString, QString>& others) {
  QStringList rest = all.keys();
  rest.removeIf([&](const QString& name) { return others.contains(name); });
  return rest;
}

}  // namespace

TEST(House, ReceivedRecordsStandWhereTheBuildLooksForThem) {
  const QString entry = R"(const Received(?:Mail)?<[\w<>:]+>\s+(\w+))";
  EXPECT_EQ(without(found("", entry), found(R"(/records/|\.cpp$)", entry)), QStringList());
}

TEST(House, EveryEntityIsInTheAccountsModel) {
  EXPECT_EQ(without(found("", R"(^\s+ENTITY\((\w+))"), found("account_model.cpp", R"((\w+)[,>])")),
            QStringList());
}

TEST(House, EveryRoomRegistersItsScreensAtLaunch) {
  EXPECT_EQ(without(found("_screens.h", R"(namespace (\w+_screens))"), found("^app/", R"((\w+_screens)::)")),
            QStringList());
}
