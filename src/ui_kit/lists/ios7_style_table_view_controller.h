#pragma once

#include "platform/views/controllers/table_view_controller.h"

// The base of most list and settings screens. Grouped ones have an IOS7StyleTableView.
class IOS7StyleTableViewController : public TableViewController {
 public:
  explicit IOS7StyleTableViewController(TableStyle style = TableStyle::kGrouped)
      : TableViewController(style) {}

 protected:
  std::shared_ptr<TableView> makeTableView(TableStyle style) override;
};
