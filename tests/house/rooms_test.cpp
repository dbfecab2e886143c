#include "support/project_folders.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QDirIterator>
#include <QFile>
#include <QRegularExpression>

namespace {

// The house from top to bottom. A room includes only what stands above it; rooms of one line include each
// other where the line says so.
struct Storey {
  QStringList rooms;
  bool areOpen = false;
};
const QList<Storey> kHouse = {
    {{"platform/base"}},
    {{"platform/objects"}},
    {{"platform/views"}},
    {{"platform/device"}},
    {{"utilities"}},
    {{"protocol/codec"}},
    {{"protocol/session"}},
    {{"api", "store", "directory", "transfer"}, true},
    {{"ui_kit"}},
    {{"chat"}},
    {{"contacts", "feed", "notices", "files", "settings"}},
    {{"app"}},
};

// Only who includes one of these can run SQL. Everybody else has the verbs of the store.
const QStringList kSpeakSql{"platform/objects/database.h", "platform/objects/opening.h",
                            "platform/objects/query_writer.h", "sqlite3.h"};

struct Place {
  int storey = -1;
  QString room;
};

Place placeOf(const QString& path) {
  for (int i = 0; i < kHouse.size(); ++i) {
    for (const QString& room : kHouse[i].rooms) {
      if (path.startsWith(room + '/')) return {i, room};
    }
  }
  return {};
}

// What is wrong with a file of src/ including another, both named from there; empty when nothing is.
QString complaint(const QString& file, const QString& included) {
  const Place from = placeOf(file);
  const Place to = placeOf(included);
  if (from.storey < 0) return file + " stands in no room of the house";
  if (kSpeakSql.contains(included)) {
    if (from.room == "platform/objects") return {};
    return file + " includes " + included + ", but SQL stands in platform/objects alone";
  }
  if (to.storey < 0)
    return file + " includes " + included + ", which is no file of the house: name it from src/";
  if (to.storey < from.storey || to.room == from.room) return {};
  if (to.storey == from.storey && kHouse[to.storey].areOpen) return {};
  return file + " includes " + included + ", which does not stand above it";
}

}  // namespace

TEST(House, KnowsWhoMayIncludeWhom) {
  const struct {
    const char* file;
    const char* included;
    bool isAllowed;
  } cases[] = {
      {"chat/screen/chat_view.cpp", "platform/base/clock.h", true},
      {"platform/base/clock.cpp", "utilities/dates.h", false},
      {"store/chat_service.cpp", "directory/person.h", true},
      {"directory/person.cpp", "store/conversations/base_chat.h", true},
      {"store/chat_service.cpp", "chat/screen/chat_view.h", false},
      {"feed/timeline.cpp", "chat/input/panel.h", true},
      {"feed/timeline.cpp", "contacts/card.h", false},
      {"chat/input/panel.cpp", "chat/screen/chat_view.h", true},
      {"protocol/codec/record.cpp", "protocol/session/engine.h", false},
      {"protocol/session/engine.cpp", "engine.h", false},
      {"cellar/wine.cpp", "platform/base/clock.h", false},
      {"platform/objects/entity.cpp", "sqlite3.h", true},
      {"files/folder.cpp", "sqlite3.h", false},
      {"store/rows.cpp", "platform/objects/database.h", false},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(complaint(c.file, c.included).isEmpty(), c.isAllowed) << c.file << " -> " << c.included;
  }
}

TEST(House, RoomsIncludeOnlyWhatStandsAboveThem) {
  const QDir source(project_folders::source() + "/src");
  const QRegularExpression include(QStringLiteral("^\\s*#\\s*include\\s*([<\"])([^>\"]+)"),
                                   QRegularExpression::MultilineOption);
  int seen = 0;
  for (QDirIterator it(source.path(), {"*.h", "*.cpp"}, QDir::Files, QDirIterator::Subdirectories);
       it.hasNext();) {
    QFile file(it.next());
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    const QString text = QString::fromUtf8(file.readAll());
    const QString name = source.relativeFilePath(file.fileName());
    for (const auto& match : include.globalMatch(text)) {
      const QString included = match.captured(2);
      if (match.captured(1) == "<" && !kSpeakSql.contains(included)) continue;
      EXPECT_EQ(complaint(name, included).toStdString(), "");
      ++seen;
    }
  }
  EXPECT_GT(seen, 0);
}
