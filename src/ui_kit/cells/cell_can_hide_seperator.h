#pragma once

#include "platform/views/lists/table_view_cell.h"

// A row whose line below can be left out.
class CellCanHideSeperator : public TableViewCell {
 public:
  using TableViewCell::TableViewCell;

  bool seperatorHidden() const { return isSeparatorHidden(); }
  void setSeperatorHidden(bool hidden) { setSeparatorHidden(hidden); }
};
