#pragma once

#include "platform/objects/field.h"
#include "platform/objects/object_id.h"
#include "platform/objects/stored_value.h"

#include <QList>
#include <QString>
#include <string_view>

namespace objects {
class Model;
}

// Declares what a store keeps. An entity is a class that lists its fields once, one a line:
//
//   class Person;
//   class RecentChat;
//
//   class BaseChat : public StoredObject {
//     ENTITY(BaseChat, StoredObject);
//     ATTRIBUTE(QString, content, Content);
//     ATTRIBUTE(objects::Time, logTime, LogTime);
//     ATTRIBUTE(qint64, recvSid, RecvSid);
//     EFFECTIVE_ATTRIBUTE(qint16, state, State);                     // state() is written by hand
//     TO_ONE(Person, sender, Sender);                                // a plain reference
//     TO_MANY(Person, partners, Partners, "joinChats");              // with its way back
//     TO_ONE(RecentChat, recentChat, RecentChat, "chat", objects::kCascade);
//     INDEX("recvSid");
//
//     bool isFirstInsert = false;                                    // not stored
//   };
//
//   class SingleChatDetail : public BaseChat {                       // shares the table of BaseChat
//     ENTITY(SingleChatDetail, BaseChat);
//     ATTRIBUTE(qint16, type, Type, -1);                             // default -1
//     TO_ONE(SingleChat, singleChat, SingleChat);
//     INDEX("singleChat,logTime");
//   };
//
//   const objects::Model& model = objects::Model::of<BaseChat, SingleChatDetail, Person, RecentChat ...>();
//
// which gives
//
//   chat->content()              chat->setContent(text)
//   chat->sender()               chat->setSender(person)             // person of any context, or nullptr
//   chat->partners()             chat->setPartners(list), addPartners(person), removePartners(person)
//
// and storedState() beside state(). OWN_ATTRIBUTE leaves setState() to be written by hand too, over
// setStoredState(), which is also what setValueForKey() does. Types: qint16 qint32 qint64 quint64 bool double
// QString objects::Time objects::Time1970. Numbers start as 0, texts as null. A relationship takes the name
// of its inverse, a delete rule or both; the other side's class needs to be known by name only.
//
// Getters are virtual: an heir may give an effective value. A getter never writes.

// A row of the store, seen from one context (see object_context.h). Contexts own their objects, so plain
// pointers are passed around:
// - an object of the main context lives as long as the store's object, is read on the main thread only and
//   follows every save. When its row is deleted or the store is closed it reads as empty and isGone() tells;
// - an object of a save can be written and lives until the save's completion has ended;
// - an object of a read block lives as long as the block.
class StoredObject {
 public:
  static constexpr const char* kEntityName = nullptr;

  virtual ~StoredObject();
  StoredObject(const StoredObject&) = delete;
  StoredObject& operator=(const StoredObject&) = delete;

  // Permanent from the moment of creation.
  ObjectId objectID() const;
  const objects::Entity& entity() const { return *entity_; }
  QString entityName() const;
  class ObjectContext& context() const {
    return *context_;
  }
  // The row was deleted, or its store closed.
  bool isGone() const { return isGone_; }

  // Fields by their names, for records and editors that know them as texts only. Reading gives what the
  // getter gives; an unknown key reads as nothing and is not written.
  StoredValue valueForKey(std::string_view key) const;
  bool setValueForKey(std::string_view key, const StoredValue& value);

  // Hooks. Call the inherited one as well.

  // Made by a save, all fields at their defaults.
  virtual void awakeFromInsert() {}
  // Read from the file into a context.
  virtual void awakeFromFetch() {}
  // Once, just before the save that made or changed it is committed. May still change fields. Not for deleted
  // ones.
  virtual void willSave() {}
  // After the commit, still on the saving thread.
  virtual void didSave() {}
  // A field has another value: in a save after the setter, in the main context when a save has arrived. Of a
  // to-many relationship the members changed, and didChangeMembers() has been called before.
  virtual void didChangeValueForKey(std::string_view /*key*/) {}
  // Members came or went; `removed` holds those that went, as far as this context knows them.
  virtual void didChangeMembers(std::string_view /*key*/, const QList<StoredObject*>& /*removed*/) {}
  // It has been emptied, and may stay for as long as the program runs: whatever it keeps beside its fields
  // goes.
  virtual void didTurnGone() {}

 protected:
  friend class ObjectContext;
  friend class MainContext;
  friend class SaveContext;
  friend class objects::Model;

  StoredObject() = default;  // contexts make objects

  template <class T>
  const T& getStored(objects::Place place) const {
#ifndef NDEBUG
    checkThread();
#endif
    return valueAt<T>(place.offset);
  }
  template <class T>
  void setStored(objects::Place place, const T& value) {
    if (!mayWrite(place.slot) || isSame(valueAt<T>(place.offset), value)) return;
    valueAt<T>(place.offset) = value;
    changed(place.slot);
  }
  StoredObject* toOne(int slot) const;
  void setToOne(int slot, StoredObject* object);
  const QList<StoredObject*>& toMany(int slot) const;
  void setToMany(int slot, const QList<StoredObject*>& objects);
  void addToMany(int slot, StoredObject* object);
  void removeFromMany(int slot, StoredObject* object);

  // The classes of a relationship are known by name only where it is declared. The model makes sure that a
  // StoredObject stands at the beginning of each.
  template <class T>
  static QList<T*> cast(const QList<StoredObject*>& objects) {
    QList<T*> list;
    list.reserve(objects.size());
    for (auto* object : objects) list.append(reinterpret_cast<T*>(object));
    return list;
  }
  template <class T>
  static QList<StoredObject*> uncast(const QList<T*>& objects) {
    QList<StoredObject*> list;
    list.reserve(objects.size());
    for (auto* object : objects) list.append(reinterpret_cast<StoredObject*>(object));
    return list;
  }

 private:
  template <class T>
  static bool isSame(const T& a, const T& b) {
    return a == b;
  }
  static bool isSame(const QString& a, const QString& b) { return a.isNull() == b.isNull() && a == b; }

  template <class T>
  T& valueAt(int offset) const {
    return *reinterpret_cast<T*>(values_ + offset);
  }
  // Lets go of its values and reads the entity's defaults from now on.
  void beEmpty(const objects::Entity& entity);
  void checkThread() const;
  bool mayWrite(int slot) const;
  void changed(int slot);

  class ObjectContext* context_ = nullptr;
  const objects::Entity* entity_ = nullptr;
  std::byte* values_ = nullptr;  // see value_layout.h
  qint64 key_ = 0;
  quint64 changes_ = 0;     // slots to be written
  quint64 allChanges_ = 0;  // slots changed since the save began
  quint32 opening_ = 0;
  bool isGone_ = false;
  bool isInserted_ = false;
  bool isStored_ = true;  // has its row in the file
};

#define ENTITY(Class, Parent)                                           \
 public:                                                                \
  using Self = Class;                                                   \
  using Inherited = Parent;                                             \
  static constexpr const char* kEntityName = #Class;                    \
  static constexpr int kFirstLine = __LINE__;                           \
  static inline const objects::Entity* entityOfClass = nullptr;         \
  static void describe(objects::FieldList&, objects::Line<__LINE__>) {} \
  static_assert(true)

#define ATTRIBUTE(Type, name, Name, ...)                                                 \
  OBJECTS_ATTRIBUTE_(Type, name, Name __VA_OPT__(, ) __VA_ARGS__)                        \
  OBJECTS_GETTER_(objects::Plain<Type> name()                                            \
                      const { return getStored<objects::Plain<Type>>(OBJECTS_PLACE_); }) \
  static_assert(true)

#define EFFECTIVE_ATTRIBUTE(Type, name, Name, ...)                \
  OBJECTS_ATTRIBUTE_(Type, name, Name __VA_OPT__(, ) __VA_ARGS__) \
  OBJECTS_GETTER_(objects::Plain<Type> name() const;)             \
  static_assert(true)

#define OWN_ATTRIBUTE(Type, name, Name, ...)                                                   \
  OBJECTS_ATTRIBUTE_WITH_SETTER_(Type, name, Name, setStored##Name __VA_OPT__(, ) __VA_ARGS__) \
  OBJECTS_GETTER_(objects::Plain<Type> name() const;)                                          \
  void set##Name(const objects::Plain<Type>& value);                                           \
  static_assert(true)

#define TO_ONE(Target, name, Name, ...)                                                                      \
  OBJECTS_FIELD_(name)                                                                                       \
  static void describe(objects::FieldList& list, objects::Line<__LINE__>) {                                  \
    list.relationship(                                                                                       \
        objects::Kind::kToOne, #Target, #name, objects::RelationshipOptions(__VA_ARGS__), &OBJECTS_PLACE_,   \
        [](const StoredObject* object) {                                                                     \
          return StoredValue(reinterpret_cast<StoredObject*>(static_cast<const Self*>(object)->name()));     \
        });                                                                                                  \
  }                                                                                                          \
                                                                                                             \
  OBJECTS_GETTER_(Target* name() const { return reinterpret_cast<Target*>(toOne(OBJECTS_PLACE_.slot)); })    \
  void set##Name(Target* object) { setToOne(OBJECTS_PLACE_.slot, reinterpret_cast<StoredObject*>(object)); } \
  static_assert(true)

#define TO_MANY(Target, name, Name, ...)                                                                 \
  OBJECTS_FIELD_(name)                                                                                   \
  static void describe(objects::FieldList& list, objects::Line<__LINE__>) {                              \
    list.relationship(objects::Kind::kToMany, #Target, #name, objects::RelationshipOptions(__VA_ARGS__), \
                      &OBJECTS_PLACE_, [](const StoredObject* object) {                                  \
                        return StoredValue(uncast(static_cast<const Self*>(object)->name()));            \
                      });                                                                                \
  }                                                                                                      \
                                                                                                         \
  OBJECTS_GETTER_(QList<Target*> name() const { return cast<Target>(toMany(OBJECTS_PLACE_.slot)); })     \
  void set##Name(const QList<Target*>& objects) { setToMany(OBJECTS_PLACE_.slot, uncast(objects)); }     \
  void add##Name(Target* object) {                                                                       \
    addToMany(OBJECTS_PLACE_.slot, reinterpret_cast<StoredObject*>(object));                             \
  }                                                                                                      \
  void remove##Name(Target* object) {                                                                    \
    removeFromMany(OBJECTS_PLACE_.slot, reinterpret_cast<StoredObject*>(object));                        \
  }                                                                                                      \
  static_assert(true)

// An index over columns of the entity's table, the one that narrows most first: INDEX("singleChat,logTime").
#define INDEX(keys)                                                                             \
  static void describe(objects::FieldList& list, objects::Line<__LINE__>) { list.index(keys); } \
  static_assert(true)

#define OBJECTS_PLACE_ objects::placeOfLine<Self, __LINE__>

// An heir may list a field again, and the macro can't know whether it does.
#define OBJECTS_GETTER_(...)                                  \
  QT_WARNING_PUSH                                             \
  QT_WARNING_DISABLE_CLANG("-Winconsistent-missing-override") \
  virtual __VA_ARGS__ QT_WARNING_POP

#define OBJECTS_FIELD_(name) \
 public:                     \
  static_assert(__LINE__ - kFirstLine < objects::kMostLines, "list the fields right below ENTITY");

#define OBJECTS_ATTRIBUTE_(Type, name, Name, ...) \
  OBJECTS_ATTRIBUTE_WITH_SETTER_(Type, name, Name, set##Name __VA_OPT__(, ) __VA_ARGS__)

#define OBJECTS_ATTRIBUTE_WITH_SETTER_(Type, name, Name, setter, ...)                                      \
  OBJECTS_FIELD_(name)                                                                                     \
  static void describe(objects::FieldList& list, objects::Line<__LINE__>) {                                \
    list.attribute<Type>(                                                                                  \
        #name, &OBJECTS_PLACE_, [](void* value) { new (value) objects::Plain<Type>{__VA_ARGS__}; },        \
        [](const StoredObject* object) { return StoredValue(static_cast<const Self*>(object)->name()); }); \
  }                                                                                                        \
                                                                                                           \
  objects::Plain<Type> stored##Name() const { return getStored<objects::Plain<Type>>(OBJECTS_PLACE_); }    \
  void setter(const objects::Plain<Type>& value) { setStored(OBJECTS_PLACE_, value); }
