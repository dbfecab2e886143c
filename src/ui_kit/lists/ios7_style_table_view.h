#pragma once

#include "platform/views/lists/table_view.h"

// The table of most screens: grouped, on light grey, with small gaps between the groups.
class IOS7StyleTableView : public TableView {
 public:
  explicit IOS7StyleTableView(const QRectF& frame = {}, TableStyle style = TableStyle::kGrouped);
};
