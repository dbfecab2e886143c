#pragma once

#include "platform/objects/field.h"
#include "platform/objects/value_layout.h"

#include <deque>
#include <memory>
#include <QHash>
#include <utility>

class StoredObject;

// What the store knows about the classes that the macros of stored_object.h declare. Only the store's own
// files and the list of entities in a Model use this header.
namespace objects {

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
