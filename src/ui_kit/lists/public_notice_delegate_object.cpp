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

void PublicNoticeDelegateObject::controllerWillChangeContent(LiveList& frc) {
  const auto table = tableView();
  isCut_ = table && (frc.count() > kMostRows || table->numberOfRows(0) == kMostRows);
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
