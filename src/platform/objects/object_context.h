#pragma once

#include "platform/objects/predicate.h"
#include "platform/objects/sort.h"
#include "platform/objects/stored_object.h"

#include <initializer_list>
#include <memory>
#include <QHash>
#include <vector>

class Database;
struct sqlite3_stmt;

namespace objects {
struct Opening;
}

// A view on the store that makes one object for each row it meets and owns it. There is the main context, one
// for each save and one for each read block; each belongs to one thread. When the store is closed, a context
// finds nothing.
//
//   auto* person = context.first<Person>({"personId = %lld", id});
//   auto chats = context.find<RecentChat>({"level=%d and type != %d", 0, 10}, "lastUpdateTime:NO", 20);
//   int unread = context.count<RecentChat>("unReadNum > 0");
//   double newest = context.maximum<Person>("updateTime").real();
class ObjectContext {
 public:
  virtual ~ObjectContext();
  ObjectContext(const ObjectContext&) = delete;
  ObjectContext& operator=(const ObjectContext&) = delete;

  // A limit below 1 means none.
  template <class T>
  QList<T*> find(const Predicate& predicate = {}, const Sort& sort = {}, int limit = 0, int offset = 0) {
    return cast<T>(findObjects(*T::entityOfClass, predicate, sort, limit, offset));
  }
  template <class T>
  T* first(const Predicate& predicate = {}, const Sort& sort = {}) {
    auto found = findObjects(*T::entityOfClass, predicate, sort, 1, 0);
    return found.isEmpty() ? nullptr : static_cast<T*>(found.first());
  }
  template <class T>
  int count(const Predicate& predicate = {}) {
    return countObjects(*T::entityOfClass, predicate);
  }
  // The greatest and the least value of an attribute; null when there is none.
  template <class T>
  StoredValue maximum(const char* key, const Predicate& predicate = {}) {
    return aggregate(*T::entityOfClass, "MAX", key, predicate);
  }
  template <class T>
  StoredValue minimum(const char* key, const Predicate& predicate = {}) {
    return aggregate(*T::entityOfClass, "MIN", key, predicate);
  }
  // Each value of one field once, or each combination of several. They may be sorted by any other field: a
  // value then stands where its first object would. A to-one relationship gives ids, for object<T>().
  template <class T>
  QList<StoredValue> distinct(const char* key, const Predicate& predicate = {}, const Sort& sort = {},
                              int limit = 0) {
    QList<StoredValue> values;
    for (auto& row : distinctRows(*T::entityOfClass, {key}, predicate, sort, limit))
      values.append(row.first());
    return values;
  }
  template <class T>
  QList<QList<StoredValue>> distinct(std::initializer_list<const char*> keys, const Predicate& predicate = {},
                                     const Sort& sort = {}, int limit = 0) {
    return distinctRows(*T::entityOfClass, QList<QByteArray>(keys.begin(), keys.end()), predicate, sort,
                        limit);
  }

  // Where a to-one relationship leads, each target once, the one with the greatest number first. When many
  // rows lead to few targets this is quicker than distinct().
  template <class T>
  QList<ObjectId> targets(const char* relationship, const char* greatest, const Predicate& predicate,
                          int limit) {
    return targetsOf(*T::entityOfClass, relationship, greatest, predicate, limit);
  }

  // The row's object in this context; nothing when the row is gone, of another class or of an earlier
  // opening.
  StoredObject* object(const ObjectId& id);
  template <class T>
  T* object(const ObjectId& id) {
    return dynamic_cast<T*>(object(id));
  }
  // This context's object for the same row as an object of any other context.
  template <class T>
  T* take(const T* object) {
    return object ? static_cast<T*>(this->object(object->objectID())) : nullptr;
  }

  // Whether the object's row was made since the store was opened.
  static bool isNew(const StoredObject& object);

  // The main context behind this one; see inMain() in object_store.h.
  virtual ObjectContext& main() { return *this; }

  // The same by entity, for code that gets the class at run time.
  QList<StoredObject*> findObjects(const objects::Entity& entity, const Predicate& predicate = {},
                                   const Sort& sort = {}, int limit = 0, int offset = 0);
  int countObjects(const objects::Entity& entity, const Predicate& predicate = {});
  StoredValue aggregate(const objects::Entity& entity, const char* function, const char* key,
                        const Predicate& predicate);
  QList<QList<StoredValue>> distinctRows(const objects::Entity& entity, const QList<QByteArray>& keys,
                                         const Predicate& predicate, const Sort& sort, int limit);
  QList<ObjectId> targetsOf(const objects::Entity& entity, const char* relationship, const char* greatest,
                            const Predicate& predicate, int limit);
  const objects::Entity* entityNamed(const char* name) const;

 protected:
  ObjectContext() = default;
  ObjectContext(std::shared_ptr<objects::Opening> opening, Database* database)
      : opening_(std::move(opening)), database_(database) {}

  template <class T>
  static QList<T*> cast(const QList<StoredObject*>& objects) {
    return StoredObject::cast<T>(objects);
  }

  // Called before every query: a save writes what is pending.
  virtual void prepareQuery() {}
  // Whether this thread may use the context at all. A worker that asks the main context is a mistake: debug
  // builds end, others find nothing.
  bool isMine() const;

  // The object that this context has already made for the row, gone or not.
  StoredObject* known(const objects::Entity& entity, qint64 key) const;
  // A new object for the row, with the default values.
  StoredObject* make(const objects::Entity& entity, qint64 key);
  // The row's object, read from the file when it isn't known yet. Null when the row is gone.
  virtual StoredObject* load(const objects::Entity& entity, qint64 key);
  virtual QList<StoredObject*> loadMembers(const StoredObject* owner, const objects::Field& field);
  // Runs a query that selects the columns of the entity's layout.
  QList<StoredObject*> loadAll(const objects::Entity& entity, const QByteArray& sql,
                               const std::vector<StoredValue>& arguments);

  template <class T>
  static T& member(const StoredObject* object, const objects::Field& field) {
    return object->valueAt<T>(field.offset);
  }
  // Takes a column's value over; answers whether it is another one.
  static bool readField(StoredObject* object, const objects::Field& field, sqlite3_stmt* row, int column);

  std::shared_ptr<objects::Opening> opening_;
  Database* database_ = nullptr;
  bool isWritable_ = false;
  bool isMain_ = false;
  bool hasGone_ = false;  // objects deleted here may stand in loaded relationships
  std::vector<std::unique_ptr<StoredObject>> owned_;
  QHash<qint64, StoredObject*> objects_;  // by their places
  static qint64 place(const objects::Entity& entity, qint64 key);

 private:
  friend class StoredObject;
  friend class ObjectStore;
};
