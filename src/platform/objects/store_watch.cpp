#include "platform/objects/store_watch.h"

#include "platform/base/turn.h"
#include "platform/objects/entity.h"

#include <algorithm>

struct StoreWatch::Watcher {
  QHash<const objects::Entity*, quint64> slotsOfRoot;
  std::function<void()> block;

  bool isConcerned(const objects::ChangeSet& changes) const {
    return std::ranges::any_of(changes.rows, [this](const objects::ChangeSet::Row& row) {
      const quint64 bits = slotsOfRoot.value(row.root);
      return bits && (row.isInserted || row.isDeleted || row.changes & bits);
    });
  }
};

std::vector<std::weak_ptr<StoreWatch::Watcher>> StoreWatch::watchers_;

StoreWatch::StoreWatch(const QList<Fields>& watched, std::function<void()> block)
    : watcher_(std::make_shared<Watcher>()) {
  for (const auto& [entity, keys] : watched) {
    quint64& bits = watcher_->slotsOfRoot[entity->root];
    if (keys.isEmpty()) bits = ~quint64(0);
    for (const QByteArray& key : keys) bits |= quint64(1) << entity->field(key.constData())->slot;
  }
  watcher_->block = std::move(block);
  std::erase_if(watchers_, [](const auto& other) { return other.expired(); });
  watchers_.push_back(watcher_);
}

// A block may end other watches, and begin new ones.
void StoreWatch::tell(const objects::ChangeSet& changes) {
  for (const auto& one : std::vector(watchers_)) {
    const auto watcher = one.lock();
    if (!watcher || !watcher->isConcerned(changes)) continue;
    const Turn turn(watcher->block.target_type());
    watcher->block();
  }
}
