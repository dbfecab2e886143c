#pragma once

#include "platform/objects/object_context.h"

// What a save block works with. Its finds, counts and maxima see everything that the save has changed so far.
// Nobody may wait for another thread in it: it holds the only writer.
class SaveContext final : public ObjectContext {
 public:
  template <class T>
  T* create() {
    return static_cast<T*>(createObject(*T::entityOfClass));
  }
  StoredObject* createObject(const objects::Entity& entity);

  // Deletes the row and what its delete rules take with it. The object may come from any context.
  void remove(const StoredObject* object);
  template <class T>
  void removeAll(const QList<T*>& objects) {
    for (auto* object : objects) remove(object);
  }

  bool hasChanges() const;
};
