#pragma once

#include "platform/objects/change_set.h"

#include <functional>
#include <memory>
#include <QByteArray>
#include <QList>
#include <vector>

// Hears of the saves that concern certain fields, for what is worked out from many rows and is no live list.
// The block runs after the lists have reported. It ends with this object. Main thread.
//
//   watch_ = StoreWatch({StoreWatch::of<Person>({"name"})}, [this] { recount(); });
class StoreWatch {
 public:
  struct Fields {
    const objects::Entity* entity;
    QList<QByteArray> keys;  // none: any. Rows that come or go always count
  };
  template <class T>
  static Fields of(const QList<QByteArray>& keys = {}) {
    return {T::entityOfClass, keys};
  }

  StoreWatch() = default;
  StoreWatch(const QList<Fields>& watched, std::function<void()> block);
  StoreWatch(StoreWatch&&) = default;
  StoreWatch& operator=(StoreWatch&&) = default;

 private:
  friend class MainContext;
  static void tell(const objects::ChangeSet& changes);

  struct Watcher;
  static std::vector<std::weak_ptr<Watcher>> watchers_;
  std::shared_ptr<Watcher> watcher_;
};
