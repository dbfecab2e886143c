#pragma once

#include "platform/views/lists/table_view.h"

// A table that closes its open row when it is loaded anew.
class RJTableView : public TableView {
 public:
  explicit RJTableView(const QRectF& frame = {}, TableStyle style = TableStyle::kPlain)
      : TableView(frame, style) {
    setAutoresizing(kFlexibleWidth | kFlexibleHeight);
  }

  void reloadData() override {
    const auto open = openIndexPath();
    TableView::reloadData();
    if (!open) return;
    setOpenIndexPath({});
    if (const auto cell = cellForRow(*open)) cell->hideUtilityButtons(false);
  }
};
