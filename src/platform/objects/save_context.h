#pragma once

#include "platform/objects/change_set.h"
#include "platform/objects/object_context.h"

#include <map>
#include <QByteArrayList>
#include <vector>

// What a save block works with. Its finds, counts and maxima see everything that the save has changed so far.
// Nobody may wait for another thread in it: it holds the only writer.
class SaveContext final : public ObjectContext {
 public:
  SaveContext(std::shared_ptr<objects::Opening> opening, std::shared_ptr<ObjectContext> main);
  ~SaveContext() override;

  template <class T>
  T* create() {
    return static_cast<T*>(createObject(*T::entityOfClass));
  }
  StoredObject* createObject(const objects::Entity& entity);

  // Deletes the row and what its delete rules take with it. The object may come from any context. It can
  // still be read until the save ends.
  void remove(const StoredObject* object);
  template <class T>
  void removeAll(const QList<T*>& objects) {
    for (auto* object : objects) remove(object);
  }

  // Deletes all rows that match, however many: objects are made only of those that something hangs on.
  void removeMatching(const objects::Entity& entity, const Predicate& predicate);

  bool hasChanges() const;
  ObjectContext& main() override { return *main_; }

 private:
  friend class ObjectStore;
  friend class StoredObject;
  struct SharedTarget {
    const objects::Entity* entity;
    qint64 key;
  };

  void prepareQuery() override;
  StoredObject* load(const objects::Entity& entity, qint64 key) override;
  QList<StoredObject*> loadMembers(const StoredObject* owner, const objects::Field& field) override;

  void note(StoredObject* object, int slot);
  void noteRow(const objects::Entity& entity, qint64 key, int slot);
  void setToOne(StoredObject* object, int slot, StoredObject* target);
  void setToMany(StoredObject* object, int slot, const QList<StoredObject*>& members);
  void addToMany(StoredObject* object, int slot, StoredObject* member);
  void removeFromMany(StoredObject* object, int slot, StoredObject* member);
  // One end of a relationship, without the other.
  void point(StoredObject* object, const objects::Field& field, StoredObject* target);
  void gain(StoredObject* owner, const objects::Field& field, StoredObject* member);
  void lose(const objects::Entity& entity, qint64 owner, const objects::Field& field, qint64 member);

  void write(StoredObject* object);
  void writeChanges();
  void writeDeletions();
  void deleteRows(const objects::Entity& entity, const QByteArrayList& keys);
  void clearReferences(const objects::Entity& entity, const QString& keys, bool isPlain);
  void clearMemberships(const objects::Entity& entity, const QString& keys);
  void removeUnheld();

  // Runs the hooks, writes everything, and ends the object's use as a save.
  bool finish();
  objects::ChangeSet changes() const;
  void end(bool isCommitted);

  std::shared_ptr<ObjectContext> main_;
  std::vector<StoredObject*> touched_;  // each once, in the order of its first change
  std::vector<StoredObject*> dirty_;    // to be written
  std::vector<StoredObject*> deleted_;  // to be deleted from the file
  std::map<const objects::Entity*, QByteArrayList> deletedKeys_;
  std::vector<SharedTarget> released_;  // may have lost their last holder
  objects::ChangeSet others_;           // rows changed without an object
  QByteArray texts_;                    // of the row that is being written
};
