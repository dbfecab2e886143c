#include "store/feed/settled_rows.h"

SettledRows& SettledRows::posts() {
  static SettledRows rows;
  return rows;
}

SettledRows& SettledRows::comments() {
  static SettledRows rows;
  return rows;
}

void SettledRows::note(qint64 localId, qint64 sId) {
  std::lock_guard lock(mutex_);
  rows_.insert(localId, sId);
}

std::optional<qint64> SettledRows::take(qint64 localId) {
  std::lock_guard lock(mutex_);
  const auto row = rows_.constFind(localId);
  if (row == rows_.cend()) return std::nullopt;
  const qint64 sId = *row;
  rows_.erase(row);
  return sId;
}
