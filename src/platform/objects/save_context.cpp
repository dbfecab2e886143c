#include "platform/objects/save_context.h"

#include "platform/base/main_queue.h"
#include "platform/objects/database.h"
#include "platform/objects/opening.h"
#include "platform/objects/query_writer.h"

#include <sqlite3.h>
#include <algorithm>
#include <QSet>
#include <QStringEncoder>

using objects::Entity;
using objects::Field;
using objects::Kind;

namespace {

QString listOfKeys(const QByteArrayList& keys) { return QString::fromLatin1("[" + keys.join(',') + "]"); }

}  // namespace

SaveContext::SaveContext(std::shared_ptr<objects::Opening> opening, std::shared_ptr<ObjectContext> main)
    : ObjectContext(opening, &opening->writer), main_(std::move(main)) {
  isWritable_ = true;
}

SaveContext::~SaveContext() = default;

StoredObject* SaveContext::createObject(const Entity& entity) {
  StoredObject* object = make(entity, opening_->nextKey(*entity.root));
  object->isInserted_ = true;
  object->isStored_ = false;
  touched_.push_back(object);
  dirty_.push_back(object);
  object->awakeFromInsert();
  return object;
}

// --- What changes

void SaveContext::note(StoredObject* object, int slot) {
  quint64 bit = quint64(1) << slot;
  if (!object->allChanges_ && !object->isInserted_) touched_.push_back(object);
  object->allChanges_ |= bit;
  if (!object->entity_->fields[slot]->isColumn()) return;
  if (!object->changes_ && object->isStored_) dirty_.push_back(object);
  object->changes_ |= bit;
}

void SaveContext::noteRow(const Entity& entity, qint64 key, int slot) {
  others_.rows.push_back({entity.root, key, quint64(1) << slot, false, false});
}

void SaveContext::point(StoredObject* object, const Field& field, StoredObject* target) {
  member<objects::ToOne>(object, field) = {target ? target->key_ : 0, target};
  object->changed(field.slot);
}

void SaveContext::gain(StoredObject* owner, const Field& field, StoredObject* newMember) {
  auto& link = member<objects::ToMany>(owner, field);
  if (link.isLoaded) link.members.append(newMember);
  note(owner, field.slot);
  owner->didChangeMembers(field.key(), {});
  owner->didChangeValueForKey(field.key());
}

void SaveContext::lose(const Entity& entity, qint64 ownerKey, const Field& field, qint64 memberKey) {
  others_.losses.push_back({entity.root, ownerKey, &field, memberKey});
  StoredObject* owner = known(entity, ownerKey);
  if (!owner) return noteRow(entity, ownerKey, field.slot);
  if (owner->isGone_) return;
  StoredObject* object = known(*field.target, memberKey);
  auto& link = member<objects::ToMany>(owner, field);
  if (object) link.members.removeOne(object);
  note(owner, field.slot);
  owner->didChangeMembers(field.key(), object ? QList<StoredObject*>{object} : QList<StoredObject*>());
  owner->didChangeValueForKey(field.key());
}

void SaveContext::setToOne(StoredObject* object, int slot, StoredObject* target) {
  const Field& field = *object->entity_->fields[slot];
  target = take(target);
  auto& link = member<objects::ToOne>(object, field);
  qint64 oldKey = link.key;
  if (oldKey == (target ? target->key_ : 0)) return;
  if (field.options.rule == objects::kShared && oldKey) released_.push_back({field.target, oldKey});
  if (field.inverse && field.inverse->kind == Kind::kToOne) {
    if (StoredObject* partner = object->toOne(slot)) point(partner, *field.inverse, nullptr);
    if (target) {
      if (StoredObject* rival = target->toOne(field.inverse->slot)) point(rival, field, nullptr);
      point(target, *field.inverse, object);
    }
  }
  point(object, field, target);
  if (field.inverse && field.inverse->kind == Kind::kToMany) {
    if (oldKey) lose(*field.target, oldKey, *field.inverse, object->key_);
    if (target) gain(target, *field.inverse, object);
  }
}

void SaveContext::addToMany(StoredObject* object, int slot, StoredObject* newMember) {
  const Field& field = *object->entity_->fields[slot];
  newMember = take(newMember);
  if (!newMember) return;
  auto& link = opening_->links.at(&field);
  if (!link.isJoinTable) return setToOne(newMember, field.inverse->slot, object);
  database_->run(
      "INSERT OR IGNORE INTO " + link.table + " (" + link.owner + ", " + link.member + ") VALUES (?, ?)",
      {object->key_, newMember->key_});
  if (database_->hasFailed() || database_->changedRows() == 0) return;
  gain(object, field, newMember);
  if (field.inverse) gain(newMember, *field.inverse, object);
}

void SaveContext::removeFromMany(StoredObject* object, int slot, StoredObject* oldMember) {
  const Field& field = *object->entity_->fields[slot];
  oldMember = take(oldMember);
  if (!oldMember) return;
  auto& link = opening_->links.at(&field);
  if (!link.isJoinTable) {
    bool isMember = member<objects::ToOne>(oldMember, *field.inverse).key == object->key_;
    if (isMember) setToOne(oldMember, field.inverse->slot, nullptr);
    return;
  }
  database_->run("DELETE FROM " + link.table + " WHERE " + link.owner + " = ? AND " + link.member + " = ?",
                 {object->key_, oldMember->key_});
  if (database_->hasFailed() || database_->changedRows() == 0) return;
  lose(*object->entity_, object->key_, field, oldMember->key_);
  if (field.inverse) lose(*oldMember->entity_, oldMember->key_, *field.inverse, object->key_);
}

void SaveContext::setToMany(StoredObject* object, int slot, const QList<StoredObject*>& members) {
  QSet<StoredObject*> wanted;
  for (auto* one : members) {
    if (auto* own = take(one)) wanted.insert(own);
  }
  const QList<StoredObject*> current = object->toMany(slot);
  for (auto* one : current) {
    // Who is a member already needs nothing: what remains are the new ones.
    if (!wanted.remove(one)) removeFromMany(object, slot, one);
  }
  if (wanted.isEmpty()) return;
  for (auto* one : members) {
    if (wanted.contains(take(one))) addToMany(object, slot, one);
  }
}

void SaveContext::remove(const StoredObject* other) {
  StoredObject* object = take(other);
  if (!object) return;
  QList<StoredObject*> cascade;
  for (auto* field : object->entity_->fields) {
    if (field->options.rule != objects::kCascade) continue;
    if (field->kind == Kind::kToMany) {
      cascade += object->toMany(field->slot);
    } else if (auto* target = object->toOne(field->slot)) {
      cascade += target;
    }
  }
  if (!object->allChanges_ && !object->isInserted_) touched_.push_back(object);
  object->isGone_ = true;
  hasGone_ = true;
  deleted_.push_back(object);
  for (auto* field : object->entity_->fields) {
    if (field->kind != Kind::kToOne) continue;
    auto& link = member<objects::ToOne>(object, *field);
    if (!link.key) continue;
    if (field->options.rule == objects::kShared) released_.push_back({field->target, link.key});
    if (!field->inverse || field->options.rule == objects::kCascade) continue;
    if (field->inverse->kind == Kind::kToMany) {
      lose(*field->target, link.key, *field->inverse, object->key_);
    } else if (auto* partner = object->toOne(field->slot)) {
      point(partner, *field->inverse, nullptr);
    }
  }
  for (auto* one : cascade) remove(one);
}

void SaveContext::removeMatching(const Entity& entity, const Predicate& predicate) {
  if (entity.family.size() > 1) return removeAll(findObjects(entity, predicate));
  prepareQuery();
  QByteArray isHeld = "0";
  for (auto* field : entity.fields) {
    if (field->kind == Kind::kToOne && (field->inverse || field->options.rule != objects::kNullify)) {
      isHeld += " OR t0." + field->column + " IS NOT NULL";
    } else if (field->kind == Kind::kToMany && field->options.rule == objects::kCascade) {
      const auto& link = opening_->links.at(field);
      isHeld += " OR EXISTS (SELECT 1 FROM " + link.table + " m WHERE m." + link.owner + " = t0.Z_PK)";
    }
  }
  std::vector<qint64> held;
  QByteArrayList plain;
  objects::QueryWriter writer(*opening_, entity);
  const QByteArray where = writer.where(predicate);
  for (auto rows = database_->query("SELECT t0.Z_PK, " + isHeld + writer.from() + " WHERE " + where,
                                    writer.arguments);
       rows.next();) {
    const qint64 key = rows.integer(0);
    if (rows.integer(1) || known(entity, key)) {
      held.push_back(key);
    } else {
      plain.append(QByteArray::number(key));
      others_.rows.push_back({entity.root, key, 0, false, true});
    }
  }
  if (!plain.isEmpty()) deleteRows(entity, plain);
  for (const qint64 key : held) remove(load(entity, key));
}

// --- Writing

void SaveContext::write(StoredObject* object) {
  bool isInsert = !object->isStored_;
  QByteArray sql;
  const Entity& entity = *object->entity_;
  if (isInsert) {
    sql = opening_->inserts[entity.index];
  } else {
    sql = "UPDATE " + entity.table + " SET ";
    for (auto* field : entity.fields) {
      if (object->changes_ >> field->slot & 1) sql += field->column + " = ?, ";
    }
    sql.chop(2);
    sql += " WHERE Z_PK = ?";
  }
  auto rows = database_->query(sql);
  sqlite3_stmt* statement = rows.statement();
  if (!statement) return;
  int position = 0;
  if (isInsert) {
    sqlite3_bind_int64(statement, ++position, object->key_);
    sqlite3_bind_int(statement, ++position, opening_->numbers[entity.index]);
  }
  // The texts of the row lie one behind the other in one buffer, which must not move while they are bound.
  qsizetype length = 0;
  for (auto* field : entity.fields) {
    if (field->kind == Kind::kText) length += member<QString>(object, *field).size() * 3 + 1;
  }
  if (texts_.size() < length) texts_.resize(length);
  char* end = texts_.data();
  QStringEncoder utf8(QStringEncoder::Utf8, QStringEncoder::Flag::Stateless);
  for (auto* field : entity.fields) {
    if (!field->isColumn() || !(isInsert || object->changes_ >> field->slot & 1)) continue;
    ++position;
    switch (field->kind) {
      case Kind::kInt16:
        sqlite3_bind_int(statement, position, member<qint16>(object, *field));
        break;
      case Kind::kInt32:
        sqlite3_bind_int(statement, position, member<qint32>(object, *field));
        break;
      case Kind::kInt64:
      case Kind::kUInt64:
        sqlite3_bind_int64(statement, position, member<qint64>(object, *field));
        break;
      case Kind::kBool:
        sqlite3_bind_int(statement, position, member<bool>(object, *field));
        break;
      case Kind::kDouble:
        sqlite3_bind_double(statement, position, member<double>(object, *field));
        break;
      case Kind::kText: {
        auto& text = member<QString>(object, *field);
        if (text.isNull()) {
          sqlite3_bind_null(statement, position);
          break;
        }
        char* start = end;
        end = utf8.appendToBuffer(start, text);
        sqlite3_bind_text(statement, position, start, int(end - start), SQLITE_STATIC);
        break;
      }
      case Kind::kToOne: {
        qint64 key = member<objects::ToOne>(object, *field).key;
        key ? sqlite3_bind_int64(statement, position, key) : sqlite3_bind_null(statement, position);
        break;
      }
      case Kind::kToMany:
        break;
    }
  }
  if (!isInsert) sqlite3_bind_int64(statement, ++position, object->key_);
  rows.next();
}

void SaveContext::writeChanges() {
  for (auto* object : dirty_) {
    // A new row that is already deleted never gets into the file.
    if (!object->isGone_) write(object);
    object->isStored_ |= !object->isGone_;
    object->changes_ = 0;
  }
  dirty_.clear();
}

void SaveContext::writeDeletions() {
  writeChanges();
  while (!deleted_.empty()) {
    std::map<const Entity*, QByteArrayList> keys;
    for (auto* object : deleted_) keys[object->entity_].append(QByteArray::number(object->key_));
    deleted_.clear();
    for (auto& [entity, list] : keys) deleteRows(*entity, list);
    writeChanges();
  }
}

void SaveContext::deleteRows(const Entity& entity, const QByteArrayList& keys) {
  const QString json = listOfKeys(keys);
  database_->run("DELETE FROM " + entity.table + " WHERE Z_PK IN (SELECT value FROM json_each(?))", {json});
  clearReferences(entity, json, false);
  clearMemberships(entity, json);
  deletedKeys_[&entity] += keys;
}

// Empties the to-one relationships that lead to deleted rows: those with a way back, which have an index, or
// the plain ones, for which the whole table is read.
void SaveContext::clearReferences(const Entity& entity, const QString& keys, bool isPlain) {
  for (auto* field : entity.referrers) {
    if (isPlain != !field->inverse) continue;
    const Entity& owner = *field->owner;
    QByteArray condition = opening_->entityCondition(owner);
    auto rows =
        database_->query("UPDATE " + owner.table + " SET " + field->column + " = NULL WHERE " +
                             field->column + " IN (SELECT value FROM json_each(?))" +
                             (condition.isEmpty() ? condition : " AND +" + condition) + " RETURNING Z_PK",
                         {keys});
    while (rows.next()) {
      StoredObject* object = known(owner, rows.integer(0));
      if (!object) {
        noteRow(owner, rows.integer(0), field->slot);
      } else if (!object->isGone_) {
        member<objects::ToOne>(object, *field) = {};
        if (!object->allChanges_ && !object->isInserted_) touched_.push_back(object);
        object->allChanges_ |= quint64(1) << field->slot;
        object->didChangeValueForKey(field->key());
      }
    }
  }
}

void SaveContext::clearMemberships(const Entity& entity, const QString& keys) {
  for (auto& [linkField, link] : opening_->links) {
    const Field& field = *linkField;
    if (!link.isJoinTable || !entity.inherits(field.target)) continue;
    std::vector<std::pair<qint64, qint64>> pairs;
    {
      auto rows = database_->query("DELETE FROM " + link.table + " WHERE " + link.member +
                                       " IN (SELECT value FROM json_each(?)) RETURNING " + link.owner + ", " +
                                       link.member,
                                   {keys});
      while (rows.next()) pairs.push_back({rows.integer(0), rows.integer(1)});
    }
    for (auto& [owner, gone] : pairs) lose(*field.owner, owner, field, gone);
  }
}

void SaveContext::removeUnheld() {
  auto released = std::move(released_);
  released_.clear();
  for (auto& target : released) {
    bool isHeld = false;
    for (auto* field : target.entity->referrers) {
      auto rows = database_->query(
          "SELECT 1 FROM " + field->owner->table + " WHERE " + field->column + " = ? LIMIT 1", {target.key});
      isHeld |= rows.next();
    }
    if (!isHeld) remove(load(*target.entity, target.key));
  }
}

void SaveContext::prepareQuery() {
  if (!dirty_.empty() || !deleted_.empty()) writeDeletions();
}

StoredObject* SaveContext::load(const Entity& entity, qint64 key) {
  // After the save its objects can still be read, in the completion: what they haven't loaded the main
  // context has.
  if (!database_)
    return MainQueue::isMainThread() ? main_->object(ObjectId(opening_->number, entity.root->index, key))
                                     : nullptr;
  return ObjectContext::load(entity, key);
}

QList<StoredObject*> SaveContext::loadMembers(const StoredObject* owner, const Field& field) {
  if (!database_) {
    auto* object = MainQueue::isMainThread() ? main_->take(owner) : nullptr;
    return object ? object->toMany(field.slot) : QList<StoredObject*>();
  }
  writeChanges();
  return ObjectContext::loadMembers(owner, field);
}

// --- The end

bool SaveContext::finish() {
  // Hooks may change more objects, which then have their turn.
  for (size_t i = 0; i < touched_.size(); ++i) {
    if (!touched_[i]->isGone_) touched_[i]->willSave();
  }
  writeDeletions();
  while (!released_.empty()) {
    removeUnheld();
    writeDeletions();
  }
  // Until here such a reference has led nowhere; reading the tables once is enough.
  for (auto& [entity, keys] : deletedKeys_) clearReferences(*entity, listOfKeys(keys), true);
  return hasChanges();
}

bool SaveContext::hasChanges() const {
  auto counts = [](const StoredObject* object) { return !(object->isInserted_ && object->isGone_); };
  return !others_.isEmpty() || std::any_of(touched_.begin(), touched_.end(), counts);
}

objects::ChangeSet SaveContext::changes() const {
  objects::ChangeSet set;
  set.rows.reserve(touched_.size());
  for (auto* object : touched_) {
    set.rows.push_back(
        {object->entity_->root, object->key_, object->allChanges_, object->isInserted_, object->isGone_});
  }
  objects::ChangeSet others = others_;
  set.add(std::move(others));
  return set;
}

void SaveContext::end(bool isCommitted) {
  isWritable_ = false;
  database_ = nullptr;
  if (!isCommitted) return;
  for (auto* object : touched_) {
    if (!object->isGone_) object->didSave();
  }
}
