#include "platform/objects/object_context.h"

#include "platform/base/log.h"
#include "platform/base/main_queue.h"
#include "platform/objects/database.h"
#include "platform/objects/opening.h"
#include "platform/objects/query_writer.h"

#include <sqlite3.h>
#include <algorithm>
#include <cstdlib>
#include <ranges>
#include <unordered_map>

using objects::Entity;
using objects::Field;
using objects::Kind;
using objects::QueryWriter;

ObjectContext::~ObjectContext() = default;

qint64 ObjectContext::place(const Entity& entity, qint64 key) { return key << 8 | entity.root->index; }

StoredObject* ObjectContext::known(const Entity& entity, qint64 key) const {
  return objects_.value(place(entity, key));
}

StoredObject* ObjectContext::make(const Entity& entity, qint64 key) {
  StoredObject* object = owned_.emplace_back(entity.make()).get();
  object->context_ = this;
  object->entity_ = &entity;
  object->values_ = entity.values.make();
  object->key_ = key;
  if (!opening_) return object;
  object->opening_ = opening_->number;
  objects_.insert(place(entity, key), object);
  return object;
}

namespace {

QString textOf(sqlite3_value* value) {
  auto* bytes = reinterpret_cast<const char*>(sqlite3_value_text(value));
  return bytes ? QString::fromUtf8(bytes, sqlite3_value_bytes(value)) : QString();
}

// Judged by the newest rows.
bool isMostOfTable(Database& database, const objects::Opening& opening, const Entity& entity) {
  const QByteArray condition = opening.entityCondition(entity);
  if (condition.isEmpty()) return true;
  auto rows = database.query("SELECT AVG(" + condition + ") FROM (SELECT Z_ENT FROM " + entity.table +
                             " ORDER BY Z_PK DESC LIMIT 100)");
  return rows.next() && rows.real(0) > 0.5;
}

template <class T>
bool replace(T& member, const T& value) {
  if (member == value) return false;
  member = value;
  return true;
}

}  // namespace

bool ObjectContext::readField(StoredObject* object, const Field& field, sqlite3_stmt* row, int column) {
  sqlite3_value* const stored = sqlite3_column_value(row, column);
  // Rows that were copied in a closed store, or by other tools, may leave a number empty.
  auto number = [&]<class T>(T& value) {
    if (sqlite3_value_type(stored) == SQLITE_NULL) {
      return replace(value, member<T>(object->entity_->prototype.get(), field));
    }
    if constexpr (std::is_same_v<T, double>) return replace(value, sqlite3_value_double(stored));
    return replace(value, static_cast<T>(sqlite3_value_int64(stored)));
  };
  switch (field.kind) {
    case Kind::kInt16:
      return number(member<qint16>(object, field));
    case Kind::kInt32:
      return number(member<qint32>(object, field));
    case Kind::kInt64:
      return number(member<qint64>(object, field));
    case Kind::kUInt64:
      return number(member<quint64>(object, field));
    case Kind::kBool:
      return number(member<bool>(object, field));
    case Kind::kDouble:
      return number(member<double>(object, field));
    case Kind::kText: {
      auto& text = member<QString>(object, field);
      QString value = textOf(stored);
      if (StoredObject::isSame(text, value)) return false;
      text = std::move(value);
      return true;
    }
    case Kind::kToOne: {
      auto& link = member<objects::ToOne>(object, field);
      if (!replace(link.key, qint64(sqlite3_value_int64(stored)))) return false;
      link.object = nullptr;
      return true;
    }
    case Kind::kToMany:
      break;
  }
  return false;
}

QList<StoredObject*> ObjectContext::loadAll(const Entity& entity, const QByteArray& sql,
                                            const std::vector<StoredValue>& arguments) {
  QList<StoredObject*> found;
  if (!database_) return found;
  std::vector<StoredObject*> read;
  auto& layout = opening_->layouts[entity.index];
  {
    Database::Rows rows = database_->query(sql, arguments);
    sqlite3_stmt* row = rows.statement();
    while (rows.next()) {
      qint64 key = sqlite3_column_int64(row, 0);
      StoredObject* object = known(entity, key);
      if (!object) {
        const Entity* own = opening_->byNumber.value(sqlite3_column_int(row, 1));
        if (!own || own->root != entity.root) continue;  // an entity that a newer version has added
        object = make(*own, key);
        for (auto& column : layout.columnsOfEntity[own->index])
          readField(object, *column.field, row, column.position);
        read.push_back(object);
      }
      if (!object->isGone_) found.append(object);
    }
  }
  // Only now: a hook may ask the store itself.
  for (auto* object : read) object->awakeFromFetch();
  return found;
}

bool ObjectContext::isNew(const StoredObject& object) {
  return !object.isGone_ && object.context_->opening_->isNew(*object.entity_->root, object.key_);
}

StoredObject* ObjectContext::load(const Entity& entity, qint64 key) {
  if (auto* object = known(entity, key)) return object->isGone_ ? nullptr : object;
  if (!database_) return nullptr;
  auto found = loadAll(*entity.root,
                       "SELECT " + opening_->layouts[entity.root->index].columns + " FROM " + entity.table +
                           " t0 WHERE t0.Z_PK = ?",
                       {key});
  return found.isEmpty() ? nullptr : found.first();
}

QList<StoredObject*> ObjectContext::loadMembers(const StoredObject* owner, const Field& field) {
  if (!database_ || owner->isGone_) return {};
  auto& link = opening_->links.at(&field);
  QByteArray sql =
      "SELECT " + opening_->layouts[field.target->index].columns + " FROM " + field.target->table + " t0";
  if (link.isJoinTable) {
    sql += " JOIN " + link.table + " j ON j." + link.member + " = t0.Z_PK WHERE j." + link.owner + " = ?";
  } else {
    sql += " WHERE t0." + link.owner + " = ?" + QByteArray(link.entities).replace("%", "t0");
  }
  return loadAll(*field.target, sql + " ORDER BY t0.Z_PK", {owner->key_});
}

bool ObjectContext::isMine() const {
  if (!isMain_ || MainQueue::isMainThread()) return true;
  logError(QStringLiteral("A worker uses the main context"));
#ifndef NDEBUG
  std::abort();
#endif
  return false;
}

StoredObject* ObjectContext::object(const ObjectId& id) {
  if (!isMine() || id.isNull() || !opening_ || id.opening() != opening_->number) return nullptr;
  return load(opening_->model.entities()[id.root()], id.key());
}

const Entity* ObjectContext::entityNamed(const char* name) const {
  return opening_ ? opening_->model.find(name) : nullptr;
}

QList<StoredObject*> ObjectContext::findObjects(const Entity& entity, const Predicate& predicate,
                                                const Sort& sort, int limit, int offset) {
  if (!isMine()) return {};
  prepareQuery();
  if (!database_) return {};
  QueryWriter writer(*opening_, entity);
  QByteArray where = writer.where(predicate), order = writer.orderBy(sort);
  QByteArray sql =
      "SELECT " + opening_->layouts[entity.index].columns + writer.from() + " WHERE " + where + order;
  if (limit > 0 || offset > 0) {
    sql += " LIMIT ? OFFSET ?";
    writer.arguments.push_back(limit > 0 ? limit : -1);
    writer.arguments.push_back(offset);
  }
  return loadAll(entity, sql, writer.arguments);
}

int ObjectContext::countObjects(const Entity& entity, const Predicate& predicate) {
  return int(aggregate(entity, "COUNT", nullptr, predicate).integer());
}

StoredValue ObjectContext::aggregate(const Entity& entity, const char* function, const char* key,
                                     const Predicate& predicate) {
  if (!isMine()) return {};
  prepareQuery();
  if (!database_) return {};
  QueryWriter writer(*opening_, entity);
  QByteArray column = key ? writer.column(key) : QByteArray("*");
  QByteArray where = writer.where(predicate);
  auto rows = database_->query(
      "SELECT " + QByteArray(function) + "(" + column + ")" + writer.from() + " WHERE " + where,
      writer.arguments);
  return rows.next() ? rows.value(0) : StoredValue();
}

QList<QList<StoredValue>> ObjectContext::distinctRows(const Entity& entity, const QList<QByteArray>& keys,
                                                      const Predicate& predicate, const Sort& sort,
                                                      int limit) {
  if (!isMine()) return {};
  prepareQuery();
  if (!database_) return {};
  QueryWriter writer(*opening_, entity);
  QList<const Field*> fields;
  QList<QByteArray> columns;
  for (auto& key : keys) {
    fields.append(nullptr);
    columns.append(writer.column(key, &fields.last()));
  }
  const QByteArray where = writer.where(predicate, isMostOfTable(*database_, *opening_, entity));
  QByteArray order;
  for (auto& key : sort.keys()) {
    QByteArray column = writer.column(key.path);
    if (!columns.contains(column)) column = (key.isAscending ? "MIN(" : "MAX(") + column + ")";
    order += (order.isEmpty() ? " ORDER BY " : ", ") + column + (key.isAscending ? "" : " DESC");
  }
  QByteArray sql = "SELECT " + columns.join(", ") + writer.from() + " WHERE " + where + " GROUP BY " +
                   columns.join(", ") + order;
  if (limit > 0) {
    sql += " LIMIT ?";
    writer.arguments.push_back(limit);
  }
  QList<QList<StoredValue>> found;
  auto rows = database_->query(sql, writer.arguments);
  while (rows.next()) {
    QList<StoredValue> values;
    for (int i = 0; i < columns.size(); ++i) {
      auto* field = fields[i];
      bool isLink = field && field->kind == Kind::kToOne && !rows.isNull(i);
      values.append(isLink
                        ? StoredValue(ObjectId(opening_->number, field->target->root->index, rows.integer(i)))
                        : rows.value(i));
    }
    found.append(values);
  }
  return found;
}

QList<ObjectId> ObjectContext::targetsOf(const Entity& entity, const char* relationship, const char* greatest,
                                         const Predicate& predicate, int limit) {
  if (!isMine()) return {};
  prepareQuery();
  if (!database_) return {};
  QueryWriter writer(*opening_, entity);
  const Field* field = nullptr;
  const QByteArray columns = writer.column(relationship, &field) + ", " + writer.column(greatest);
  const QByteArray where = writer.where(predicate, isMostOfTable(*database_, *opening_, entity));
  // To group them, SQLite would sort all rows.
  std::unordered_map<qint64, double> greatestOf;
  auto rows = database_->query("SELECT " + columns + writer.from() + " WHERE " + where, writer.arguments);
  while (rows.next()) {
    const double number = rows.real(1);
    double& known = greatestOf.try_emplace(rows.integer(0), number).first->second;
    known = std::max(known, number);
  }
  greatestOf.erase(0);  // rows that lead nowhere
  std::vector<std::pair<double, qint64>> sorted;
  for (const auto& [key, number] : greatestOf) sorted.emplace_back(number, key);
  std::ranges::sort(sorted, std::greater());
  QList<ObjectId> found;
  for (const auto& [number, key] : sorted | std::views::take(limit))
    found.append(ObjectId(opening_->number, field->target->root->index, key));
  return found;
}
