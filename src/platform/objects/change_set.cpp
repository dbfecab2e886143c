#include "platform/objects/change_set.h"

#include "platform/objects/entity.h"

#include <algorithm>
#include <iterator>

namespace objects {

void ChangeSet::add(ChangeSet&& later) {
  losses.insert(losses.end(), later.losses.begin(), later.losses.end());
  rows.insert(rows.end(), later.rows.begin(), later.rows.end());
  auto place = [](const Row& row) { return std::pair(row.root->index, row.key); };
  auto isBefore = [&](const Row& a, const Row& b) { return place(a) < place(b); };
  if (!std::is_sorted(rows.begin(), rows.end(), isBefore))
    std::stable_sort(rows.begin(), rows.end(), isBefore);
  size_t kept = 0;
  for (size_t i = 0; i < rows.size(); ++i) {
    if (kept > 0 && place(rows[kept - 1]) == place(rows[i])) {
      Row& row = rows[kept - 1];
      row.changes |= rows[i].changes;
      row.isInserted |= rows[i].isInserted;
      row.isDeleted |= rows[i].isDeleted;
    } else {
      rows[kept++] = rows[i];
    }
  }
  rows.resize(kept);
}

}  // namespace objects
