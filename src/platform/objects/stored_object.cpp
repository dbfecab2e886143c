#include "platform/objects/stored_object.h"

#include "platform/base/log.h"
#include "platform/objects/database.h"
#include "platform/objects/entity.h"
#include "platform/objects/object_context.h"
#include "platform/objects/predicate_node.h"
#include "platform/objects/save_context.h"

#include <cstdlib>

using objects::Field;
using objects::Kind;

StoredObject::~StoredObject() { entity_->values.release(values_); }

void StoredObject::beEmpty(const objects::Entity& entity) {
  if (values_) entity.values.release(values_);
  entity_ = &entity;
  values_ = entity.values.defaults();
}

QString StoredObject::entityName() const { return QString::fromLatin1(entity_->name); }

ObjectId StoredObject::objectID() const { return ObjectId(opening_, entity_->root->index, key_); }

void StoredObject::checkThread() const {
  if (context_) context_->isMine();
}

bool StoredObject::mayWrite(int slot) const {
  if (context_ && context_->isWritable_) return !isGone_;
  logError(QStringLiteral("%1.%2 is written outside a save")
               .arg(entityName(), QLatin1String(entity_->fields[slot]->name)));
#ifndef NDEBUG
  std::abort();
#endif
  return false;
}

void StoredObject::changed(int slot) {
  static_cast<SaveContext*>(context_)->note(this, slot);
  didChangeValueForKey(entity_->fields[slot]->key());
}

StoredObject* StoredObject::toOne(int slot) const {
#ifndef NDEBUG
  checkThread();
#endif
  const Field& field = *entity_->fields[slot];
  auto& link = valueAt<objects::ToOne>(field.offset);
  if (!link.key) return nullptr;
  if (!link.object) link.object = context_->load(*field.target, link.key);
  return link.object && !link.object->isGone_ ? link.object : nullptr;
}

const QList<StoredObject*>& StoredObject::toMany(int slot) const {
#ifndef NDEBUG
  checkThread();
#endif
  static const QList<StoredObject*> none;
  if (values_ == entity_->values.defaults()) return none;
  const Field& field = *entity_->fields[slot];
  auto& link = valueAt<objects::ToMany>(field.offset);
  if (!link.isLoaded) {
    link.members = context_->loadMembers(this, field);
    // What can't be read now may be there later, as when a file server was away.
    link.isLoaded = !context_->database_ || !context_->database_->hasFailed();
  }
  if (context_->hasGone_) link.members.removeIf([](const StoredObject* object) { return object->isGone_; });
  return link.members;
}

void StoredObject::setToOne(int slot, StoredObject* object) {
  if (mayWrite(slot)) static_cast<SaveContext*>(context_)->setToOne(this, slot, object);
}
void StoredObject::setToMany(int slot, const QList<StoredObject*>& objects) {
  if (mayWrite(slot)) static_cast<SaveContext*>(context_)->setToMany(this, slot, objects);
}
void StoredObject::addToMany(int slot, StoredObject* object) {
  if (mayWrite(slot)) static_cast<SaveContext*>(context_)->addToMany(this, slot, object);
}
void StoredObject::removeFromMany(int slot, StoredObject* object) {
  if (mayWrite(slot)) static_cast<SaveContext*>(context_)->removeFromMany(this, slot, object);
}

StoredValue StoredObject::valueForKey(std::string_view key) const {
  auto* field = entity_->field(key);
  return field ? field->get(this) : StoredValue();
}

bool StoredObject::setValueForKey(std::string_view key, const StoredValue& value) {
  auto* field = entity_->field(key);
  if (!field) return false;
  int slot = field->slot;
  StoredValue fit = objects::fitted(value, field);
  auto set = [&]<class T>(T fitting) { setStored({slot, field->offset}, fitting); };
  switch (field->kind) {
    case Kind::kInt16:
      set(qint16(fit.integer()));
      break;
    case Kind::kInt32:
      set(qint32(fit.integer()));
      break;
    case Kind::kInt64:
      set(fit.integer());
      break;
    case Kind::kUInt64:
      set(quint64(fit.integer()));
      break;
    case Kind::kBool:
      set(fit.boolean());
      break;
    case Kind::kDouble:
      set(fit.real());
      break;
    case Kind::kText:
      set(fit.text());
      break;
    case Kind::kToOne:
      if (mayWrite(slot)) setToOne(slot, context_->object(fit.id()));
      break;
    case Kind::kToMany: {
      QList<StoredObject*> objects;
      for (auto& item : fit.list()) {
        if (auto* object = context_->object(item.id())) objects.append(object);
      }
      setToMany(slot, objects);
      break;
    }
  }
  return true;
}
