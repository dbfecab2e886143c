#pragma once

#include "platform/views/lists/table_view_cell.h"

class AdCellAttributes;
class AdMessage;
class AdSharpAngleView;
class AdTimePill;

// A row of the service team as a chat has it: the team's picture and a bubble, below the time.
class AdChatTableViewCell : public TableViewCell {
 public:
  explicit AdChatTableViewCell(bool isMy);

  // The layout has been measured.
  void updateCell(const AdCellAttributes& layout, const AdMessage& message);
  void prepareForReuse() override;

  const std::shared_ptr<ImageView> avatarView;
  const std::shared_ptr<AdSharpAngleView> baseView;
  const std::shared_ptr<AdTimePill> timeLabel;
  const std::shared_ptr<Label> audioDurationView;
  bool allowPlay = false;  // its voice note has come
};
