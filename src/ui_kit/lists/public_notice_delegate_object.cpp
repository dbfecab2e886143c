#include "ui_kit/lists/public_notice_delegate_object.h"

std::shared_ptr<PublicNoticeDelegateObject> PublicNoticeDelegateObject::withTableView(
    TableView& table, const std::shared_ptr<LiveList>& frc) {
  auto made = std::make_shared<PublicNoticeDelegateObject>();
  made->source_.numberOfRows = [all = made->source_.numberOfRows](TableView& table, int section) {
    return std::min(all(table, section), kMostRows);
  };
  made->setup(table, {frc});
  return made;
}

// The table hears only of the rows that it shows.
void PublicNoticeDelegateObject::controllerDidChangeObject(LiveList& frc, const ListChange& change) {
  const auto isShown = [](int index) { return index >= 0 && index < kMostRows; };
  const bool wasThere = isShown(change.oldIndex), isThere = isShown(change.newIndex);
  ListChange seen = change;
  if (change.kind == ListChange::kInsert) ++grown_;
  if (change.kind == ListChange::kDelete) --grown_;
  if (change.kind == ListChange::kMove && wasThere != isThere)
    seen.kind = wasThere ? ListChange::kDelete : ListChange::kInsert;
  if (change.kind != ListChange::kUpdate) {
    if (wasThere) gone_.insert(change.oldIndex);
    if (isThere) come_.insert(change.newIndex);
  }
  if (wasThere || isThere) FetchedResultsTableDataSource::controllerDidChangeObject(frc, seen);
}

// The others make room for those that came, or take the places of those that went, at the lower end.
void PublicNoticeDelegateObject::controllerDidChangeContent(LiveList& frc) {
  const int before = std::min(frc.count() - std::exchange(grown_, 0), kMostRows);
  const int now = std::min(frc.count(), kMostRows);
  const std::set<int> gone = std::exchange(gone_, {}), come = std::exchange(come_, {});
  int surplus = (before - int(gone.size())) - (now - int(come.size()));
  if (const auto table = tableView()) {
    for (int row = before - 1; surplus > 0; --row) {
      if (gone.contains(row)) continue;
      table->deleteRows({{0, row}}, RowAnimation::kFade);
      --surplus;
    }
    for (int row = now - 1; surplus < 0; --row) {
      if (come.contains(row)) continue;
      table->insertRows({{0, row}}, RowAnimation::kFade);
      ++surplus;
    }
  }
  FetchedResultsTableDataSource::controllerDidChangeContent(frc);
}
