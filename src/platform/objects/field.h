#pragma once

#include <QByteArray>
#include <QString>
#include <string_view>
#include <type_traits>
#include <vector>

class StoredObject;
class StoredValue;

// What the macros of stored_object.h tell of an entity's fields.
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
    attribute(name, AttributeType<T>::kind, std::is_same_v<T, Time1970>, place, makeDefault, get);
  }
  void relationship(Kind kind, const char* target, const char* name, const RelationshipOptions& options,
                    Place* place, StoredValue (*get)(const StoredObject*));
  void index(const char* keys);

  std::vector<Field> fields;
  std::vector<const char*> indexes;

 private:
  void attribute(const char* name, Kind kind, bool is1970, Place* place, void (*makeDefault)(void*),
                 StoredValue (*get)(const StoredObject*));
};

// A field is written down once, and nothing runs before main(): each macro declares describe() for its own
// line, and the model calls them in order.
template <int N>
struct Line {};
inline constexpr int kMostLines = 150;
template <class Class, int N>
inline Place placeOfLine;

}  // namespace objects
