#include "reference/searches.h"

#include "harness/bar.h"

#include <dirent.h>
#include <sqlite3.h>
#include <sys/stat.h>

#include <algorithm>
#include <QFile>

namespace {

plain::Scan run(const QString& store, const char* sql, const std::function<void(sqlite3_stmt*)>& bind) {
  sqlite3* db = nullptr;
  sqlite3_stmt* statement = nullptr;
  if (sqlite3_open_v2(QFile::encodeName(store), &db, SQLITE_OPEN_READWRITE, nullptr) != SQLITE_OK ||
      sqlite3_exec(db, "PRAGMA synchronous=NORMAL", nullptr, nullptr, nullptr) != SQLITE_OK ||
      sqlite3_prepare_v2(db, sql, -1, &statement, nullptr) != SQLITE_OK) {
    fail(sqlite3_errmsg(db));
  }
  bind(statement);
  std::vector<qint64> keys;
  const double seconds = secondsOf([&] {
    while (sqlite3_step(statement) == SQLITE_ROW) keys.push_back(sqlite3_column_int64(statement, 0));
  });
  const qint64 rows = qint64(keys.size()) + sqlite3_total_changes(db);
  if (sqlite3_finalize(statement) != SQLITE_OK) fail(sqlite3_errmsg(db));
  sqlite3_close(db);
  return {seconds, rows};
}

}  // namespace

QList<int> plain::personsWith(const QList<QStringList>& textsOfPersons, const QString& word) {
  const auto has = [&](const QString& text) { return text.contains(word, Qt::CaseInsensitive); };
  QList<int> found;
  for (int i = 0; i < textsOfPersons.size(); ++i) {
    if (std::ranges::any_of(textsOfPersons[i], has)) found.append(i);
  }
  return found;
}

plain::Scan plain::scanMessages(const QString& store, const QString& word) {
  const QByteArray bytes = word.toUtf8();
  return run(store, "SELECT Z_PK FROM ZBASECHAT WHERE instr(ZCONTENT, ?) > 0",
             [&](sqlite3_stmt* statement) { sqlite3_bind_text(statement, 1, bytes, -1, SQLITE_STATIC); });
}

plain::Scan plain::deleteMessages(const QString& store, qint64 conversation) {
  return run(store, "DELETE FROM ZBASECHAT WHERE ZSINGLECHAT = ?",
             [&](sqlite3_stmt* statement) { sqlite3_bind_int64(statement, 1, conversation); });
}

qint64 plain::listFolder(const QString& folder) {
  struct File {
    QString name;
    qint64 size;
    time_t changed;
  };
  std::vector<File> files;
  qint64 sum = 0;
  DIR* listing = opendir(QFile::encodeName(folder));
  if (!listing) fail("the folder can't be listed");
  while (const dirent* entry = readdir(listing)) {
    struct stat facts;
    if (fstatat(dirfd(listing), entry->d_name, &facts, 0) != 0 || !S_ISREG(facts.st_mode)) continue;
    files.push_back({QFile::decodeName(entry->d_name), facts.st_size, facts.st_mtime});
    sum += facts.st_size;
  }
  closedir(listing);
  keep(files);
  return sum;
}
