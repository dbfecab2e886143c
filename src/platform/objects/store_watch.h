#pragma once

#include "platform/base/notification_center.h"
#include "platform/objects/change_set.h"

// Hears of the saves that concern certain fields, for what is worked out from many rows and is no live list.
// The block runs on the main thread, after the lists have reported. It ends with this object.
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

 private:
  friend class MainContext;
  static void tell(const objects::ChangeSet& changes);

  Observation observation_;
};
