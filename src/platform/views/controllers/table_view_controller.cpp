#include "platform/views/controllers/table_view_controller.h"

#include "platform/views/tree/phone.h"

const std::shared_ptr<TableView>& TableViewController::tableView() {
  view();
  return table_;
}

std::shared_ptr<TableView> TableViewController::makeTableView(TableStyle style) {
  return std::make_shared<TableView>(Phone::shared().applicationFrame(), style);
}

void TableViewController::loadView() {
  table_ = makeTableView(style_);
  table_->setDataSource(delegateOf(this, &TableViewController::source_));
  table_->setDelegate(delegateOf(this, &TableViewController::events_));
  setView(table_);
}

void TableViewController::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  table_->closeOpenCell();
}

void TableViewController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  if (table_->isEditing()) return;
  for (const IndexPath& path : table_->indexPathsForSelectedRows()) table_->deselectRow(path, animated);
}
