#pragma once

#include "platform/views/lists/table_view_cell.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/image_view.h"

class Button;

// An attachment of an announcement: icon, name, type and size, and a button.
class AffiCheFileTableViewCell : public TableViewCell {
 public:
  static constexpr double kHeight = 50;

  explicit AffiCheFileTableViewCell(const QString& reuseIdentifier);

  const std::shared_ptr<ImageView> fileImageView;
  const std::shared_ptr<Label> fileNameLabel, fileTypeAndSize;
  const std::shared_ptr<Button> fileButton;
};
