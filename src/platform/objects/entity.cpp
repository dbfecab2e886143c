#include "platform/objects/entity.h"

#include "platform/objects/stored_object.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace objects {
namespace {

constexpr int kMostFields = 64;  // a change mask has that many bits

[[noreturn]] void refuse(const char* entity, const char* field, const char* reason) {
  std::fprintf(stderr, "The entity %s can't be stored: %s: %s\n", entity, field, reason);
  std::abort();
}

}  // namespace

void FieldList::attribute(const char* name, Kind kind, bool is1970, Place* place, void (*makeDefault)(void*),
                          StoredValue (*get)(const StoredObject*)) {
  fields.push_back({name, kind, is1970, nullptr, {}, makeDefault, get, place});
}

void FieldList::relationship(Kind kind, const char* target, const char* name,
                             const RelationshipOptions& options, Place* place,
                             StoredValue (*get)(const StoredObject*)) {
  fields.push_back({name, kind, false, target, options, nullptr, get, place});
}

void FieldList::index(const char* keys) { indexes.push_back(keys); }

bool Entity::inherits(const Entity* other) const {
  for (auto* entity = this; entity; entity = entity->parent) {
    if (entity == other) return true;
  }
  return false;
}

const Field* Entity::field(std::string_view key) const {
  return byName.value(QByteArray::fromRawData(key.data(), key.size()));
}

const Field* Entity::fieldOfFamily(std::string_view key) const {
  for (auto* entity : family) {
    if (auto* found = entity->field(key)) return found;
  }
  return nullptr;
}

Model::Model(std::deque<Entity> entities, std::vector<const Entity**> places)
    : entities_(std::move(entities)) {
  if (entities_.size() > 256) refuse("Model", "entities", "more than 256");
  for (size_t i = 0; i < entities_.size(); ++i) {
    Entity& entity = entities_[i];
    entity.index = int(i);
    *places[i] = &entity;
    entity.parent = entity.parentName ? find(entity.parentName) : nullptr;
    if (entity.parentName && !entity.parent)
      refuse(entity.name, entity.parentName, "the parent is not listed");
  }
  for (Entity& entity : entities_) {
    std::vector<Entity*> line;
    for (auto* one = &entity; one; one = const_cast<Entity*>(one->parent)) line.insert(line.begin(), one);
    entity.root = line.front();
    entity.table = "Z" + QByteArray(entity.root->name).toUpper();
    for (auto* one : line) one->family.push_back(&entity);
    // Parents come first, so a field has one place in all heirs.
    for (auto* one : line) {
      for (Field& field : one->described.fields) {
        if (entity.byName.contains(field.name)) refuse(entity.name, field.name, "the name is taken");
        field.owner = one;
        field.slot = int(entity.fields.size());
        field.column = "Z" + QByteArray(field.name).toUpper();
        field.offset = entity.values.add(field);
        *field.placeOfClass = {field.slot, field.offset};
        entity.fields.push_back(&field);
        entity.byName.insert(field.name, &field);
      }
    }
    if (entity.fields.size() > kMostFields) refuse(entity.name, "fields", "more than 64");
    entity.values.makeDefaults();
    entity.prototype.reset(entity.make());
    entity.prototype->beEmpty(entity);
    if (dynamic_cast<void*>(entity.prototype.get()) != static_cast<void*>(entity.prototype.get())) {
      refuse(entity.name, "class", "StoredObject must be its first base");
    }
  }
  for (Entity& entity : entities_) {
    for (Field& field : entity.described.fields) {
      if (!field.isRelationship()) continue;
      field.target = find(field.targetName);
      if (!field.target) refuse(entity.name, field.name, "its target is not listed");
      if (!field.options.inverse) continue;
      field.inverse = field.target->field(field.options.inverse);
      if (!field.inverse || !field.inverse->options.inverse ||
          field.inverse->options.inverse != field.key() ||
          !entity.inherits(find(field.inverse->targetName))) {
        refuse(entity.name, field.name, "the other side doesn't name it as its inverse");
      }
    }
  }
  for (Entity& entity : entities_) {
    for (Entity& other : entities_) {
      for (Field& field : other.described.fields) {
        bool mayPointHere = field.kind == Kind::kToOne && entity.inherits(field.target);
        if (mayPointHere && (!field.inverse || field.inverse->kind == Kind::kToMany)) {
          entity.referrers.push_back(&field);
        }
      }
    }
  }
}

const Entity* Model::find(std::string_view name) const {
  for (auto& entity : entities_) {
    if (entity.name == name) return &entity;
  }
  return nullptr;
}

}  // namespace objects
