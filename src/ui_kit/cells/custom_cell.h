#pragma once

#include "platform/views/lists/table_view_cell.h"

// The row of most lists: white from edge to edge, with selection and marks in the colour of the skin.
class CustomCell : public TableViewCell {
 public:
  explicit CustomCell(CellStyle style = CellStyle::kDefault, const QString& reuseIdentifier = {});

  // Moves the accessory view, out of the way of a section index for example.
  double accessoryViewOffset() const { return accessoryViewOffset_; }
  void setAccessoryViewOffset(double offset);

  void setHighlighted(bool highlighted, bool animated = false) override;
  void setSelected(bool selected, bool animated = false) override;
  void setEditing(bool editing, bool animated) override;
  void layoutSubviews() override;

 private:
  double accessoryViewOffset_ = 0;
};
