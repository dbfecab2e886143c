#include "platform/objects/opening.h"

#include "platform/base/log.h"

#include <algorithm>
#include <QCryptographicHash>
#include <QDir>
#include <QFileInfo>
#include <QtEndian>

namespace objects {

// Brings a file up to the model, additions only, and notes the layout.
class SchemaBuilder {
 public:
  explicit SchemaBuilder(Opening& opening) : opening_(opening), database_(opening.writer) {}

  bool build(QString* error) {
    QString reason;
    opening_.mark = number("PRAGMA user_version");
    isKnown_ = opening_.mark == mark();
    if (!isKnown_ && (!readTables() || !checkTables(&reason))) {
      *error = database_.hasFailed() ? database_.error() : reason;
      return false;
    }
    database_.run("PRAGMA journal_mode = WAL");
    database_.run("PRAGMA synchronous = NORMAL");
    database_.run("BEGIN");  // with nothing to add it only reads, whoever writes meanwhile
    numberEntities();
    for (auto& entity : opening_.model.entities()) {
      if (entity.root == &entity && !isKnown_) buildTable(entity);
    }
    for (auto& entity : opening_.model.entities()) buildLinks(entity);
    for (auto& entity : opening_.model.entities()) noteLayout(entity);
    readKeys();
    if (!end()) {
      *error = database_.error();
      return false;
    }
    // An index of many rows needs room that an almost full disk doesn't have. The file can be used without
    // it, and gets it at another opening.
    database_.run("BEGIN");
    for (auto& entity : opening_.model.entities()) buildIndexes(entity);
    if (!end()) {
      logWarning("A store lacks an index: " + database_.error());
    } else if (!isKnown_) {
      opening_.mark = mark();
      database_.run("PRAGMA user_version = " + QByteArray::number(opening_.mark));
    }
    database_.clearError();
    return true;
  }

 private:
  bool end() {
    if (!database_.hasFailed() && database_.run("COMMIT")) return true;
    database_.run("ROLLBACK");
    return false;
  }

  int number(const QByteArray& query) {
    auto rows = database_.query(query);
    return rows.next() ? int(rows.integer(0)) : 0;
  }

  // Of a file that has all that the model asks for, and whose tables and indexes nobody has changed since.
  int mark() {
    QCryptographicHash hash(QCryptographicHash::Md5);
    hash.addData(QByteArray::number(number("PRAGMA schema_version")));
    for (auto& entity : opening_.model.entities()) {
      hash.addData(entity.table + ' ' + entity.name);
      for (auto& field : entity.described.fields) {
        hash.addData(' ' + field.column + QByteArray::number(int(field.kind)) + field.name +
                     field.targetName + field.options.inverse + QByteArray::number(field.options.rule));
      }
      for (const char* keys : entity.described.indexes) hash.addData(QByteArray(" ") + keys);
    }
    return qFromLittleEndian<qint32>(hash.result().constData());
  }

  static QByteArray typeOf(const Field& field) {
    switch (field.kind) {
      case Kind::kText:
        return "VARCHAR";
      case Kind::kDouble:
        return "DOUBLE";
      default:
        return "INTEGER";
    }
  }

  bool readTables() {
    auto rows = database_.query("SELECT name FROM sqlite_master WHERE type = 'table'");
    while (rows.next()) tables_.insert(rows.text(0).toUtf8(), {});
    for (auto table = tables_.begin(); table != tables_.end(); ++table) {
      auto columns =
          database_.query("SELECT name, type FROM pragma_table_info(?)", {QString::fromUtf8(table.key())});
      while (columns.next()) table->insert(columns.text(0).toUtf8(), columns.text(1).toUtf8());
    }
    return !database_.hasFailed();
  }

  bool checkTables(QString* reason) {
    if (!tables_.isEmpty() && !tables_.contains("Z_PRIMARYKEY")) {
      *reason = QStringLiteral("The file belongs to another program");
      return false;
    }
    for (auto& entity : opening_.model.entities()) {
      auto table = tables_.constFind(entity.table);
      if (table == tables_.constEnd()) continue;
      for (const char* column : {"Z_PK", "Z_ENT"}) {
        if (table->contains(column)) continue;
        *reason = QStringLiteral("The table %1 has no column %2")
                      .arg(QString::fromUtf8(entity.table), QLatin1String(column));
        return false;
      }
      for (auto& field : entity.described.fields) {
        auto type = table->constFind(field.column);
        if (!field.isColumn() || type == table->constEnd()) continue;
        if ((*type == "VARCHAR") == (typeOf(field) == "VARCHAR")) continue;
        *reason = QStringLiteral("The column %1 of %2 holds another type")
                      .arg(QString::fromUtf8(field.column), QString::fromUtf8(entity.table));
        return false;
      }
    }
    return true;
  }

  // A file keeps its numbers; new entities get the number of their place in the model, or the next free one.
  void numberEntities() {
    database_.run(
        "CREATE TABLE IF NOT EXISTS Z_PRIMARYKEY (Z_ENT INTEGER PRIMARY KEY, Z_NAME VARCHAR, Z_SUPER "
        "INTEGER, Z_MAX "
        "INTEGER)");
    QHash<QByteArray, int> known;
    int highest = 0;
    {
      auto rows = database_.query("SELECT Z_ENT, Z_NAME FROM Z_PRIMARYKEY");
      while (rows.next()) {
        known.insert(rows.text(1).toUtf8(), int(rows.integer(0)));
        highest = std::max(highest, int(rows.integer(0)));
      }
    }
    bool isNew = known.isEmpty();
    for (auto& entity : opening_.model.entities()) {
      int number = known.value(entity.name);
      if (number == 0) {
        number = isNew ? entity.index + 1 : ++highest;
        int super = entity.parent ? opening_.numbers[entity.parent->index] : 0;
        database_.run("INSERT INTO Z_PRIMARYKEY VALUES (?, ?, ?, 0)", {number, entity.name, super});
      }
      opening_.numbers.push_back(number);
      opening_.byNumber.insert(number, &entity);
    }
  }

  void buildTable(const Entity& root) {
    bool isNew = !tables_.contains(root.table);
    if (isNew) {
      database_.run("CREATE TABLE " + root.table + " (Z_PK INTEGER PRIMARY KEY, Z_ENT INTEGER)");
    }
    auto& columns = tables_[root.table];
    for (auto* entity : root.family) {
      for (auto& field : entity->described.fields) {
        if (!field.isColumn() || columns.contains(field.column)) continue;
        columns.insert(field.column, typeOf(field));
        QByteArray column = field.column + " " + typeOf(field);
        // The rows that are there have the column's default, without being written again: there may be
        // hundreds of thousands, and little room.
        const bool hasDefault = !isNew && !field.isRelationship() && field.kind != Kind::kText;
        const StoredValue value = hasDefault ? field.get(entity->prototype.get()) : StoredValue();
        if (hasDefault) column += " DEFAULT " + QByteArray::number(value.real(), 'g', 17);
        database_.run("ALTER TABLE " + root.table + " ADD COLUMN " + column);
        if (!hasDefault) continue;
        for (auto* owner : root.family) {
          auto* same = owner->field(field.name);
          if (!same || same->get(owner->prototype.get()) == value) continue;
          database_.run("UPDATE " + root.table + " SET " + field.column + " = ? WHERE Z_ENT = ?",
                        {same->get(owner->prototype.get()), opening_.numbers[owner->index]});
        }
      }
    }
  }

  void buildLinks(const Entity& entity) {
    for (auto& field : entity.described.fields) {
      if (field.kind != Kind::kToMany) continue;
      if (field.inverse && field.inverse->kind == Kind::kToOne) {
        const Entity& member = *field.inverse->owner;
        QByteArray entities = opening_.entityCondition(member);
        if (!entities.isEmpty()) entities = " AND %." + entities;
        opening_.links.emplace(&field,
                               Opening::Link{member.table, field.inverse->column, "Z_PK", false, entities});
        continue;
      }
      // The side that stands first in the model names the table.
      bool isNaming = !field.inverse || std::pair(entity.index, static_cast<const Field*>(&field)) <
                                            std::pair(field.inverse->owner->index, field.inverse);
      const Field& naming = isNaming ? field : *field.inverse;
      auto numbered = [&](const Entity* owner, const char* name) {
        return "Z_" + QByteArray::number(opening_.numbers[owner->index]) + QByteArray(name).toUpper();
      };
      QByteArray table = numbered(naming.owner, naming.name);
      QByteArray owner = numbered(naming.owner, naming.inverse ? naming.inverse->name : naming.owner->name);
      QByteArray member = numbered(naming.target, naming.name);
      opening_.links.emplace(
          &field, Opening::Link{table, isNaming ? owner : member, isNaming ? member : owner, true, {}});
      if (!isNaming || isKnown_ || tables_.contains(table)) continue;
      database_.run("CREATE TABLE " + table + " (" + owner + " INTEGER, " + member +
                    " INTEGER, PRIMARY KEY (" + owner + ", " + member + ")) WITHOUT ROWID");
      database_.run("CREATE INDEX " + table + "_BACK ON " + table + " (" + member + ")");
    }
  }

  // Indexes that begin with a relationship leave out the rows without one.
  void index(const Entity& entity, const QList<QByteArray>& columns, bool isPartial) {
    opening_.indexedColumns.insert(entity.table + "." + columns.first());
    if (isKnown_) return;
    database_.run("CREATE INDEX IF NOT EXISTS " + entity.table + "_" + columns.join('_') + " ON " +
                  entity.table + " (" + columns.join(", ") + ")" +
                  (isPartial ? " WHERE " + columns.first() + " IS NOT NULL" : QByteArray()));
  }

  void buildIndexes(const Entity& entity) {
    for (const char* keys : entity.described.indexes) {
      QList<QByteArray> columns;
      bool isPartial = false;
      for (const QByteArray& key : QByteArray(keys).split(',')) {
        // Every order ends with the row's key: naming it keeps further columns from disturbing that.
        if (key == "self") {
          columns.append("Z_PK");
          continue;
        }
        auto* field = entity.field(key.trimmed().constData());
        Q_ASSERT_X(field && field->isColumn(), entity.name, keys);
        if (!field) continue;
        if (columns.isEmpty()) isPartial = field->isRelationship();
        columns.append(field->column);
      }
      if (!columns.isEmpty()) index(entity, columns, isPartial);
    }
    for (auto& field : entity.described.fields) {
      bool isFollowedBack =
          field.kind == Kind::kToOne &&
          ((field.inverse && field.inverse->kind == Kind::kToMany) || field.options.rule == kShared);
      if (isFollowedBack && !opening_.indexedColumns.contains(entity.table + "." + field.column)) {
        index(entity, {field.column}, true);
      }
    }
    if (entity.root == &entity && entity.family.size() > 1) index(entity, {"Z_ENT"}, false);
  }

  void noteLayout(const Entity& entity) {
    Opening::Layout layout;
    layout.columns = "t0.Z_PK, t0.Z_ENT";
    layout.columnsOfEntity.resize(opening_.model.entities().size());
    QHash<QByteArray, int> positions;
    QByteArray names = "Z_PK, Z_ENT", marks = "?, ?";
    for (auto* heir : entity.family) {
      for (auto* field : heir->fields) {
        if (!field->isColumn()) continue;
        auto position = positions.constFind(field->column);
        if (position == positions.constEnd()) {
          position = positions.insert(field->column, int(positions.size()) + 2);
          layout.columns += ", t0." + field->column;
        }
        layout.columnsOfEntity[heir->index].push_back({field, *position});
        if (heir != &entity) continue;
        names += ", " + field->column;
        marks += ", ?";
      }
    }
    opening_.layouts.push_back(std::move(layout));
    opening_.inserts.push_back("INSERT INTO " + entity.table + " (" + names + ") VALUES (" + marks + ")");
  }

  void readKeys() {
    opening_.keys_.resize(opening_.model.entities().size());
    for (auto& entity : opening_.model.entities()) {
      if (entity.root != &entity) continue;
      auto rows = database_.query("SELECT MAX(IFNULL((SELECT MAX(Z_PK) FROM " + entity.table +
                                      "), 0), IFNULL((SELECT Z_MAX FROM Z_PRIMARYKEY WHERE Z_ENT = ?), 0))",
                                  {opening_.numbers[entity.index]});
      if (!rows.next()) continue;
      Opening::Keys& keys = opening_.keys_[entity.index];
      keys.atOpening = keys.last = rows.integer(0);
    }
  }

  Opening& opening_;
  Database& database_;
  bool isKnown_ = false;
  QHash<QByteArray, QHash<QByteArray, QByteArray>> tables_;  // their columns and types, unless all is known
};

std::shared_ptr<Opening> Opening::open(const Model& model, const QString& path, quint32 number,
                                       QString* error) {
  QDir().mkpath(QFileInfo(path).absolutePath());
  std::shared_ptr<Opening> opening(new Opening(model, path, number));
  if (!opening->writer.open(path)) {
    *error = opening->writer.error();
    return nullptr;
  }
  if (!SchemaBuilder(*opening).build(error)) return nullptr;
  opening->writer.setPatience(0);  // the store waits, without keeping the writer
  return opening;
}

QByteArray Opening::entityCondition(const Entity& entity) const {
  if (entity.root == &entity) return {};
  if (entity.family.size() == 1) return "Z_ENT = " + QByteArray::number(numbers[entity.index]);
  QList<QByteArray> list;
  for (auto* heir : entity.family) list.append(QByteArray::number(numbers[heir->index]));
  return "Z_ENT IN (" + list.join(',') + ")";
}

qint64 Opening::nextKey(const Entity& root) {
  // The file notes the highest key in steps, so that most saves needn't touch Z_PRIMARYKEY.
  constexpr qint64 kStep = 256;
  Keys& keys = keys_[root.index];
  if (keys.last >= keys.reserved) {
    keys.reserved = keys.last + kStep;
    writer.run("UPDATE Z_PRIMARYKEY SET Z_MAX = ? WHERE Z_ENT = ?", {keys.reserved, numbers[root.index]});
  }
  return ++keys.last;
}

void Opening::forgetReservedKeys() {
  for (auto& keys : keys_) keys.reserved = 0;
}

std::unique_ptr<Database> Opening::borrowReader() {
  {
    std::lock_guard lock(mutex_);
    if (!readers_.empty()) {
      auto reader = std::move(readers_.back());
      readers_.pop_back();
      return reader;
    }
  }
  auto reader = std::make_unique<Database>();
  reader->open(path, false);
  return reader;
}

void Opening::giveBack(std::unique_ptr<Database> reader) {
  if (!reader->handle()) return;  // the file couldn't be reached: the next one may open it again
  reader->clearError();
  std::lock_guard lock(mutex_);
  if (!isClosed_) readers_.push_back(std::move(reader));
}

void Opening::close() {
  writer.close();
  std::lock_guard lock(mutex_);
  isClosed_ = true;
  readers_.clear();
}

}  // namespace objects
