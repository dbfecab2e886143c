#include "ui_kit/lists/public_notice_delegate_object.h"

#include "platform/objects/live_results.h"

std::shared_ptr<PublicNoticeDelegateObject> PublicNoticeDelegateObject::withTableView(
    TableView& table, const std::shared_ptr<LiveList>& frc) {
  auto made = std::make_shared<PublicNoticeDelegateObject>();
  made->source_.numberOfRows = [self = made.get(), all = made->source_.numberOfRows](TableView& table,
                                                                                     int section) {
    self->shownRows_ = std::min(all(table, section), kMostRows);
    return self->shownRows_;
  };
  made->setup(table, {frc});
  return made;
}

void PublicNoticeDelegateObject::controllerWillChangeContent(LiveList& frc) {
  // The table is not asked: one that waits to be loaded would load now, with the rows it is yet to be told
  // of.
  isCut_ = frc.count() > kMostRows || shownRows_ == kMostRows;
  if (!isCut_) FetchedResultsTableDataSource::controllerWillChangeContent(frc);
}

void PublicNoticeDelegateObject::controllerDidChangeObject(LiveList& frc, const ListChange& change) {
  if (!isCut_) FetchedResultsTableDataSource::controllerDidChangeObject(frc, change);
}

void PublicNoticeDelegateObject::controllerDidChangeContent(LiveList& frc) {
  if (!isCut_) return FetchedResultsTableDataSource::controllerDidChangeContent(frc);
  const auto table = tableView();
  if (!table) return;
  if (frcDidChangeBlock) frcDidChangeBlock(*table, frc);
  table->reloadData();
}
