#include "platform/objects/store_watch.h"

#include <algorithm>

namespace {

const QString kDidChange = "objectsDidChange";

}  // namespace

StoreWatch::StoreWatch(const QList<Fields>& watched, std::function<void()> block) {
  QHash<const objects::Entity*, quint64> slotsOfRoot;
  for (const auto& [entity, keys] : watched) {
    quint64& bits = slotsOfRoot[entity->root];
    if (keys.isEmpty()) bits = ~quint64(0);
    for (const QByteArray& key : keys) bits |= quint64(1) << entity->field(key.constData())->slot;
  }
  observation_ = observe(kDidChange, [slotsOfRoot, block = std::move(block)](const Notification& notice) {
    const auto& rows = static_cast<const objects::ChangeSet*>(notice.object.value<void*>())->rows;
    const bool isConcerned = std::any_of(rows.begin(), rows.end(), [&](const objects::ChangeSet::Row& row) {
      const quint64 bits = slotsOfRoot.value(row.root);
      return bits && (row.isInserted || row.isDeleted || row.changes & bits);
    });
    if (isConcerned) block();
  });
}

void StoreWatch::tell(const objects::ChangeSet& changes) {
  postNotification(kDidChange, QVariant::fromValue<void*>(const_cast<objects::ChangeSet*>(&changes)));
}
