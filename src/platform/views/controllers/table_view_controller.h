#pragma once

#include "platform/views/controllers/view_controller.h"
#include "platform/views/lists/table_view.h"

// A screen that is one table. It answers the table itself: subclasses fill `source_` and `events_` when they
// are made or have loaded. What was selected when the screen was left fades when it comes back; a row that is
// swiped open closes.
class TableViewController : public ViewController {
 public:
  explicit TableViewController(TableStyle style = TableStyle::kPlain) : style_(style) {}

  const std::shared_ptr<TableView>& tableView();

  void loadView() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

 protected:
  virtual std::shared_ptr<TableView> makeTableView(TableStyle style);

  TableDataSource source_;
  TableDelegate events_;

 private:
  const TableStyle style_;
  std::shared_ptr<TableView> table_;
};
