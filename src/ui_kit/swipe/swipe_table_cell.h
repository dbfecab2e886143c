#pragma once

#include "ui_kit/swipe/rj_table_view_cell.h"

// The base of every row that is dragged aside: it uncovers "delete", and looks like the other lists.
class SwipeTableCell : public RJTableViewCell {
 public:
  SwipeTableCell(CellStyle style, const QString& reuseIdentifier, TableView& table);

  void setHighlighted(bool highlighted, bool animated = false) override;
  void setSelected(bool selected, bool animated = false) override;
  void setEditing(bool editing, bool animated) override;
};
