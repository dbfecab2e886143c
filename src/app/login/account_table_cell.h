#pragma once

#include "ui_kit/cells/custom_cell.h"

class Button;

// A row with an account's name and a button that deletes it, whose action comes from the user of the cell.
class AccountTableCell : public CustomCell {
 public:
  explicit AccountTableCell(CellStyle style = CellStyle::kDefault, const QString& reuseIdentifier = {});

  const std::shared_ptr<Button>& deleteButton() const { return deleteButton_; }

  void layoutSubviews() override;

 private:
  std::shared_ptr<Button> deleteButton_;
};
