#pragma once

#include "platform/objects/stored_value.h"
#include "platform/objects/value_layout.h"

#include <deque>
#include <memory>
#include <QByteArray>
#include <QHash>
#include <QList>
#include <QString>
#include <string_view>
#include <utility>
#include <vector>

class StoredObject;

// What the store knows about the classes that the macros of stored_object.h declare. Only the store's own
// files and the list of entities in a Model use this header.
namespace objects {

struct Entity;

// Types of an attribute beside the plain ones. Both are read and written as a double.
struct Time {};      // seconds since 2001, as the store counts
struct Time1970 {};  // seconds since 1970, where a date argument has to follow

enum class Kind { kInt16, kInt32, kInt64, kUInt64, kBool, kDouble, kText, kToOne, kToMany };

template <class T>
struct AttributeType;
#define OBJECTS_TYPE_(Type, PlainType, kindName) \
  template <>                                    \
  struct AttributeType<Type> {                   \
    using Plain = PlainType;                     \
    static constexpr Kind kind = Kind::kindName; \
  }
OBJECTS_TYPE_(qint16, qint16, kInt16);
OBJECTS_TYPE_(qint32, qint32, kInt32);
OBJECTS_TYPE_(qint64, qint64, kInt64);
OBJECTS_TYPE_(quint64, quint64, kUInt64);
OBJECTS_TYPE_(bool, bool, kBool);
OBJECTS_TYPE_(double, double, kDouble);
OBJECTS_TYPE_(QString, QString, kText);
OBJECTS_TYPE_(Time, double, kDouble);
OBJECTS_TYPE_(Time1970, double, kDouble);
#undef OBJECTS_TYPE_
template <class T>
using Plain = typename AttributeType<T>::Plain;

// What happens to the objects that a relationship points to when its owner is deleted.
enum DeleteRule {
  kNullify,  // their way back is cleared
  kCascade,  // they are deleted too
  kShared,   // several rows may hold one; it goes with the last of them
};

struct RelationshipOptions {
  RelationshipOptions() = default;
  RelationshipOptions(const char* inverseName, DeleteRule deleteRule = kNullify)
      : inverse(inverseName), rule(deleteRule) {}
  RelationshipOptions(DeleteRule deleteRule) : rule(deleteRule) {}
  const char* inverse = nullptr;
  DeleteRule rule = kNullify;
};

// Where a field stands in its entity and all that inherit from it.
struct Place {
  int slot = -1;   // among the fields
  int offset = 0;  // in an object's values
};

struct Field {
  const char* name = nullptr;
  Kind kind = Kind::kInt64;
  bool is1970 = false;
  const char* targetName = nullptr;
  RelationshipOptions options;
  void (*makeDefault)(void* value) = nullptr;  // of an attribute
  StoredValue (*get)(const StoredObject*) = nullptr;
  Place* placeOfClass = nullptr;

  // Filled in by the model.
  const Entity* owner = nullptr;
  int slot = 0;
  int offset = 0;
  const Entity* target = nullptr;
  const Field* inverse = nullptr;
  QByteArray column;

  bool isRelationship() const { return kind == Kind::kToOne || kind == Kind::kToMany; }
  bool isColumn() const { return kind != Kind::kToMany; }
  std::string_view key() const { return name; }
};

class FieldList {
 public:
  template <class T>
  void attribute(const char* name, Place* place, void (*makeDefault)(void*),
                 StoredValue (*get)(const StoredObject*)) {
    fields.push_back(
        {name, AttributeType<T>::kind, std::is_same_v<T, Time1970>, nullptr, {}, makeDefault, get, place});
  }
  void relationship(Kind kind, const char* target, const char* name, RelationshipOptions options,
                    Place* place, StoredValue (*get)(const StoredObject*)) {
    fields.push_back({name, kind, false, target, options, nullptr, get, place});
  }
  void index(const char* keys) { indexes.push_back(keys); }

  std::vector<Field> fields;
  std::vector<const char*> indexes;
};

// An entity lists its fields line by line: each macro declares describe() for its own line, and the model
// calls them in order. So a field is written down once, and nothing runs before main().
template <int N>
struct Line {};
inline constexpr int kMostLines = 150;
template <class Class, int N>
inline Place placeOfLine;

template <class Class, int N>
void describeLine(FieldList& list) {
  if constexpr (requires { Class::describe(list, Line<N>()); }) Class::describe(list, Line<N>());
}
template <class Class, int... N>
void describeLines(FieldList& list, std::integer_sequence<int, N...>) {
  (describeLine<Class, Class::kFirstLine + N>(list), ...);
}

struct Entity {
  const char* name = nullptr;
  const char* parentName = nullptr;
  StoredObject* (*make)() = nullptr;
  FieldList described;

  // Filled in by the model.
  int index = 0;
  const Entity* parent = nullptr;
  const Entity* root = nullptr;
  QByteArray table;
  std::vector<const Field*> fields;   // the inherited ones first; a field stands at its slot
  std::vector<const Entity*> family;  // itself and all that inherit from it
  QHash<QByteArray, const Field*> byName;
  // To-one relationships of any entity that may point here and that no object clears on its way out.
  std::vector<const Field*> referrers;
  ValueLayout values;
  std::shared_ptr<StoredObject> prototype;  // reads as an empty object does

  bool inherits(const Entity* other) const;
  const Field* field(std::string_view key) const;
  // Also finds a field that only an heir has: "chat.validationType" asks a BaseChat.
  const Field* fieldOfFamily(std::string_view key) const;
};

template <class Class>
Entity entity() {
  Entity entity;
  entity.name = Class::kEntityName;
  entity.parentName = Class::Inherited::kEntityName;
  entity.make = [] { return static_cast<StoredObject*>(new Class); };
  describeLines<Class>(entity.described, std::make_integer_sequence<int, kMostLines>());
  return entity;
}

// All entities of a store. The first one of the list gets number 1 in new files, and so on; a file keeps the
// numbers it has, so the list may be reordered and grow. Mistakes (a relationship without its inverse on the
// other side, a target that is not listed) end the program at start, with a text that names them.
class Model {
 public:
  template <class... Classes>
  static const Model& of() {
    // Never destroyed: objects need it to their end, which may come after that of main().
    static const auto* model = new Model({entity<Classes>()...}, {&Classes::entityOfClass...});
    return *model;
  }

  const std::deque<Entity>& entities() const { return entities_; }
  const Entity* find(std::string_view name) const;

 private:
  Model(std::deque<Entity> entities, std::vector<const Entity**> places);
  std::deque<Entity> entities_;
};

}  // namespace objects
