#pragma once

#include "platform/views/controls/button.h"
#include "ui_kit/cells/custom_cell.h"

// A contact group where they are managed: its name between two buttons.
class CustomGroupCell : public CustomCell {
 public:
  explicit CustomGroupCell(const QString& reuseIdentifier);

  const std::shared_ptr<Button> leftButton = std::make_shared<Button>();
  const std::shared_ptr<Button> rightButton = std::make_shared<Button>();  // the accessory view
  void setIsShowTopLine(bool shows) { topLineView_->setHidden(!shows); }

  void layoutSubviews() override;

 private:
  const std::shared_ptr<View> topLineView_ = std::make_shared<View>();
};
