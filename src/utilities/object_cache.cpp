#include "utilities/object_cache.h"

#include "platform/base/clock.h"
#include "platform/base/operation_queue.h"

ObjectCache& ObjectCache::shared() {
  static ObjectCache* cache = new ObjectCache(300, 3600);
  return *cache;
}

void ObjectCache::later(std::function<void()> block) {
  static SerialQueue* queue = new SerialQueue("ObjectCache");
  queue->async(std::move(block));
}

std::any ObjectCache::find(const QString& key) {
  Entries dropped;
  std::lock_guard lock(mutex_);
  const auto found = byKey_.constFind(key);
  if (found == byKey_.constEnd()) return {};
  const Entries::iterator entry = *found;
  if (ageLimit_ > 0 && Clock::shared().uptime() - entry->since >= ageLimit_) {
    drop(entry, dropped);
    return {};
  }
  entries_.splice(entries_.begin(), entries_, entry);
  return entry->object;
}

void ObjectCache::setObject(std::any object, const QString& key, double cost) {
  const double now = Clock::shared().uptime();
  Entries dropped;
  std::lock_guard lock(mutex_);
  if (const auto old = byKey_.constFind(key); old != byKey_.constEnd()) drop(*old, dropped);
  entries_.push_front({key, std::move(object), cost, now});
  byKey_.insert(key, entries_.begin());
  cost_ += cost;
  const auto isOver = [&] {
    return (costLimit_ > 0 && cost_ > costLimit_) ||
           (ageLimit_ > 0 && now - entries_.back().since >= ageLimit_);
  };
  while (!entries_.empty() && isOver()) drop(std::prev(entries_.end()), dropped);
}

void ObjectCache::removeObjectForKey(const QString& key, std::function<void()> block) {
  Entries dropped;
  {
    std::lock_guard lock(mutex_);
    if (const auto entry = byKey_.constFind(key); entry != byKey_.constEnd()) drop(*entry, dropped);
  }
  if (block) later(std::move(block));
}

void ObjectCache::removeAllObjects() {
  Entries dropped;
  std::lock_guard lock(mutex_);
  dropped.swap(entries_);
  byKey_.clear();
  cost_ = 0;
}

void ObjectCache::drop(Entries::iterator entry, Entries& dropped) {
  cost_ -= entry->cost;
  byKey_.remove(entry->key);
  dropped.splice(dropped.end(), entries_, entry);
}
