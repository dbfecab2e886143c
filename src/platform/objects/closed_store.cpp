#include "platform/objects/closed_store.h"

#include "platform/objects/database.h"
#include "platform/objects/opening.h"
#include "platform/objects/query_writer.h"

#include <sqlite3.h>

using objects::Entity;
using objects::Field;

namespace {

const Field& fieldOf(const Entity& entity, const char* key) {
  const Field* field = entity.fieldOfFamily(key);
  Q_ASSERT_X(field, entity.name, key);
  return *field;
}

// Deleted rows leave empty pages in the file. Giving them back to the disk writes all others anew, so it has
// to be worth it.
void giveRoomBack(Database& database) {
  const auto pages = [&](const char* which) {
    auto row = database.query(which);
    return row.next() ? row.integer(0) : 0;
  };
  if (pages("PRAGMA freelist_count") > pages("PRAGMA page_count") / 2) database.run("VACUUM");
}

}  // namespace

struct ClosedStore::Selection {
  QByteArray sql;
  std::vector<StoredValue> arguments;
};

ClosedStore::ClosedStore(std::shared_ptr<objects::Opening> layout)
    : ObjectContext(std::move(layout), nullptr), connection_(std::make_unique<Database>()) {
  database_ = connection_.get();
  database_->open(opening_->path, false);
}

ClosedStore::~ClosedStore() = default;

std::shared_ptr<ClosedStore> ClosedStore::open(const objects::Model& model, const QString& path) {
  QString error;
  auto layout = objects::Opening::open(model, path, 1, &error);
  return layout ? std::make_shared<ClosedStore>(std::move(layout)) : nullptr;
}

bool ClosedStore::isDamaged(const QString& path) {
  Database file;
  if (!file.open(path, false)) return false;
  auto check = file.query("PRAGMA quick_check(1)");
  if (check.next()) return check.text(0) != "ok";
  const int code = sqlite3_errcode(file.handle());
  return code == SQLITE_CORRUPT || code == SQLITE_NOTADB;
}

bool ClosedStore::run(const Block& block, QString* error) {
  std::lock_guard turn(mutex_);
  const bool isDone = database_->run("BEGIN IMMEDIATE") && database_->attempt([&] { block(*this); }) &&
                      !database_->hasFailed() && database_->run("COMMIT");
  if (error) *error = database_->error();
  isDone ? giveRoomBack(*database_) : void(database_->run("ROLLBACK"));
  // Gives the file its new size, and the disk what the log has taken of it, also when there was too little.
  // Who writes to the file for so long would only be waited for once more.
  if (!database_->isBusy()) {
    database_->clearError();
    database_->run("PRAGMA wal_checkpoint(TRUNCATE)");
  }
  database_->clearError();
  return isDone;
}

ClosedStore::Selection ClosedStore::select(const Rows& rows, const QByteArray& columns) {
  const Entity& first = *rows.entities.front();
  const bool areOfOne = rows.entities.size() == 1;
  objects::QueryWriter writer(*opening_, areOfOne ? first : *first.root);
  QByteArray where = writer.where(rows.condition);
  if (!areOfOne) {
    QByteArrayList numbers;
    for (const Entity* entity : rows.entities) {
      for (const Entity* heir : entity->family)
        numbers.append(QByteArray::number(opening_->numbers[heir->index]));
    }
    where += " AND t0.Z_ENT IN (" + numbers.join(',') + ')';
  }
  return {"SELECT " + columns + writer.from() + " WHERE " + where, writer.arguments};
}

void ClosedStore::remove(const Rows& rows) {
  const Entity& root = *rows.entities.front()->root;
  const auto [sql, arguments] = select(rows);
  database_->run("DELETE FROM " + root.table + " WHERE Z_PK IN (" + sql + ')', arguments);
  for (const auto& [field, link] : opening_->links) {
    if (!link.isJoinTable || field->target->root != &root) continue;
    database_->run("DELETE FROM " + link.table + " WHERE " + link.member + " NOT IN (SELECT Z_PK FROM " +
                   root.table + ')');
  }
}

void ClosedStore::removeLost(const Rows& rows, const char* toOne) {
  const Entity& entity = *rows.entities.front();
  const Field& field = fieldOf(entity, toOne);
  const auto [sql, arguments] = select(rows);
  const QByteArray column = "t0." + field.column;
  database_->run("DELETE FROM " + entity.table + " WHERE Z_PK IN (" + sql + " AND " + column +
                     " IS NOT NULL AND " + column + " NOT IN (SELECT Z_PK FROM " + field.target->table + "))",
                 arguments);
}

void ClosedStore::removeUnheld(const Rows& rows) {
  const Entity& entity = *rows.entities.front();
  auto [sql, arguments] = select(rows);
  for (const Field* field : entity.referrers) {
    sql += " AND t0.Z_PK NOT IN (SELECT " + field->column + " FROM " + field->owner->table + " WHERE " +
           field->column + " IS NOT NULL)";
  }
  database_->run("DELETE FROM " + entity.table + " WHERE Z_PK IN (" + sql + ')', arguments);
}

void ClosedStore::set(const Rows& rows, const Values& values) {
  const Entity& entity = *rows.entities.front();
  const auto [sql, selected] = select(rows);
  QByteArrayList columns;
  std::vector<StoredValue> arguments;
  for (const auto& [key, value] : values) {
    const Field& field = fieldOf(entity, key);
    if (field.isColumn()) {
      columns.append(field.column + " = ?");
      arguments.push_back(value);
    } else {
      const auto& link = opening_->links.at(&field);
      Q_ASSERT_X(link.isJoinTable && value.isNull(), entity.name, key);
      database_->run("DELETE FROM " + link.table + " WHERE " + link.owner + " IN (" + sql + ')', selected);
    }
  }
  if (columns.isEmpty()) return;
  arguments.insert(arguments.end(), selected.begin(), selected.end());
  database_->run("UPDATE " + entity.table + " SET " + columns.join(", ") + " WHERE Z_PK IN (" + sql + ')',
                 arguments);
}

// The new rows get keys that were never given out.
void ClosedStore::copy(const Entity& to, const Rows& rows, const std::vector<const char*>& keys,
                       const Values& values) {
  const int root = opening_->numbers[to.root->index];
  qint64 last = 0;
  if (auto row = database_->query("SELECT Z_MAX FROM Z_PRIMARYKEY WHERE Z_ENT = ?", {root}); row.next())
    last = row.integer(0);
  QByteArray names = "Z_PK, Z_ENT", columns = "? + ROW_NUMBER() OVER (), ?";
  std::vector<StoredValue> arguments{last, opening_->numbers[to.index]};
  for (const auto& [key, value] : values) {
    names += ", " + fieldOf(to, key).column;
    columns += ", ?";
    arguments.push_back(value);
  }
  for (const char* key : keys) {
    names += ", " + fieldOf(to, key).column;
    columns += ", t0." + fieldOf(*rows.entities.front(), key).column;
  }
  const auto [sql, selected] = select(rows, columns);
  arguments.insert(arguments.end(), selected.begin(), selected.end());
  database_->run("INSERT INTO " + to.table + " (" + names + ") " + sql, arguments);
  database_->run("UPDATE Z_PRIMARYKEY SET Z_MAX = ? WHERE Z_ENT = ?",
                 {last + database_->changedRows(), root});
}
