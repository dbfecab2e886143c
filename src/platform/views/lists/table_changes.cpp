#include "platform/views/lists/table_changes.h"

#include <algorithm>

namespace {

template <class Key>
std::optional<RowAnimation> find(const std::map<Key, RowAnimation>& changes, const Key& key) {
  const auto found = changes.find(key);
  return found == changes.end() ? std::nullopt : std::optional(found->second);
}

std::set<int> keys(const std::map<int, RowAnimation>& changes) {
  std::set<int> found;
  for (const auto& [key, animation] : changes) found.insert(key);
  return found;
}

// Where something stands once the places of `taken` are gone and those of `put` have been filled.
int shifted(int old, const std::set<int>& taken, const std::set<int>& put) {
  int place = old - int(std::distance(taken.begin(), taken.lower_bound(old)));
  for (int filled : put) {
    if (filled > place) break;
    ++place;
  }
  return place;
}

}  // namespace

bool TableChanges::isEmpty() const {
  return insertedRows_.empty() && deletedRows_.empty() && reloadedRows_.empty() && movedRows_.empty() &&
         insertedSections_.empty() && deletedSections_.empty();
}

bool TableChanges::isStill() const {
  const auto areStill = [](const auto& changes) {
    return std::ranges::all_of(changes, [](const auto& it) { return it.second == RowAnimation::kNone; });
  };
  return !isEmpty() && movedRows_.empty() && areStill(insertedRows_) && areStill(deletedRows_) &&
         areStill(reloadedRows_) && areStill(insertedSections_) && areStill(deletedSections_);
}

std::set<int> TableChanges::takenFrom(int old) const {
  std::set<int> rows;
  for (auto it = deletedRows_.lower_bound({old, 0}); it != deletedRows_.end() && it->first.section == old;
       ++it) {
    rows.insert(it->first.row);
  }
  for (auto it = movedRows_.lower_bound({old, 0}); it != movedRows_.end() && it->first.section == old; ++it) {
    rows.insert(it->first.row);
  }
  return rows;
}

std::set<int> TableChanges::putInto(int now) const {
  std::set<int> rows;
  for (auto it = insertedRows_.lower_bound({now, 0}); it != insertedRows_.end() && it->first.section == now;
       ++it) {
    rows.insert(it->first.row);
  }
  for (const auto& [from, to] : movedRows_) {
    if (to.section == now) rows.insert(to.row);
  }
  return rows;
}

std::optional<int> TableChanges::newSection(int old) const {
  if (deletedSections_.contains(old)) return {};
  return shifted(old, keys(deletedSections_), keys(insertedSections_));
}

std::optional<int> TableChanges::oldSection(int now) const {
  if (insertedSections_.contains(now)) return {};
  return shifted(now, keys(insertedSections_), keys(deletedSections_));
}

bool TableChanges::lead(const std::vector<int>& before, const std::vector<int>& after) const {
  const auto within = [](const auto& sections, const std::vector<int>& counts) {
    return std::ranges::all_of(
        sections, [&](const auto& it) { return it.first >= 0 && it.first < int(counts.size()); });
  };
  const auto rowsWithin = [](const std::set<int>& rows, int count) {
    return rows.empty() || (*rows.begin() >= 0 && *rows.rbegin() < count);
  };
  if (!within(deletedSections_, before) || !within(insertedSections_, after) ||
      before.size() - deletedSections_.size() + insertedSections_.size() != after.size()) {
    return false;
  }
  for (int old = 0; old < int(before.size()); ++old) {
    const auto now = newSection(old);
    if (!now) continue;
    const std::set<int> taken = takenFrom(old);
    const std::set<int> put = putInto(*now);
    if (!rowsWithin(taken, before[old]) || !rowsWithin(put, after[*now]) ||
        before[old] - int(taken.size()) + int(put.size()) != after[*now]) {
      return false;
    }
  }
  return true;
}

std::optional<IndexPath> TableChanges::newPath(IndexPath old) const {
  if (const auto moved = movedRows_.find(old); moved != movedRows_.end()) return moved->second;
  const auto section = newSection(old.section);
  if (!section || deletedRows_.contains(old)) return {};
  return IndexPath{*section, shifted(old.row, takenFrom(old.section), putInto(*section))};
}

std::optional<IndexPath> TableChanges::oldPath(IndexPath now) const {
  for (const auto& [from, to] : movedRows_) {
    if (to == now) return from;
  }
  const auto section = oldSection(now.section);
  if (!section || insertedRows_.contains(now)) return {};
  return IndexPath{*section, shifted(now.row, putInto(now.section), takenFrom(*section))};
}

std::optional<RowAnimation> TableChanges::leaving(IndexPath old) const {
  if (movedRows_.contains(old)) return {};
  if (auto found = find(deletedSections_, old.section)) return found;
  if (auto found = find(deletedRows_, old)) return found;
  return find(reloadedRows_, old);
}

std::optional<RowAnimation> TableChanges::coming(IndexPath now) const {
  const auto old = oldPath(now);
  if (old && isMoved(*old)) return {};
  if (auto found = find(insertedSections_, now.section)) return found;
  if (auto found = find(insertedRows_, now)) return found;
  return old ? find(reloadedRows_, *old) : std::nullopt;
}
