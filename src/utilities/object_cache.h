#pragma once

#include <any>
#include <functional>
#include <list>
#include <mutex>
#include <optional>
#include <QHash>
#include <QString>

// Things that are dear to make, kept in memory by key while there is room; the least recently used go first.
// An entry may have gone at any time, and whoever needs it makes it anew. Entries stay while the program is
// in the background. Any thread.
class ObjectCache {
 public:
  // Pictures, emoticon texts and whatever else all screens share.
  static ObjectCache& shared();

  // Without limits unless told otherwise. Ages are in seconds.
  explicit ObjectCache(double costLimit = 0, double ageLimit = 0)
      : costLimit_(costLimit), ageLimit_(ageLimit) {}

  template <class T>
  std::optional<T> objectForKey(const QString& key) {
    const std::any object = find(key);
    const T* found = std::any_cast<T>(&object);
    return found ? std::optional<T>(*found) : std::nullopt;
  }
  // Answers later, on a queue of the caches' own.
  template <class T>
  void objectForKey(const QString& key, std::function<void(std::optional<T>)> block) {
    later([this, key, block = std::move(block)] { block(objectForKey<T>(key)); });
  }

  void setObject(std::any object, const QString& key, double cost = 1);
  // The block runs later, when the entry has gone.
  void removeObjectForKey(const QString& key, std::function<void()> block = nullptr);
  void removeAllObjects();

 private:
  struct Entry {
    QString key;
    std::any object;
    double cost;
    double since;
  };
  using Entries = std::list<Entry>;

  std::any find(const QString& key);
  static void later(std::function<void()> block);
  // Moves the entry to those that end when the lock is open again: what an object does at its end may lead
  // back here.
  void drop(Entries::iterator entry, Entries& dropped);

  const double costLimit_;
  const double ageLimit_;
  std::mutex mutex_;
  Entries entries_;  // most recently used first
  QHash<QString, Entries::iterator> byKey_;
  double cost_ = 0;
};
