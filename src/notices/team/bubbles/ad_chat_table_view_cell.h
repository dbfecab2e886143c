#pragma once

#include "platform/views/lists/table_view_cell.h"

class AdCellAttributes;
class AdMessage;
class AdSharpAngleView;
class AdTimePill;

class AdChatTableViewCell;

// What a screen may want to hear of these rows; each may stay empty.
struct AdChatTableViewCellDelegate {
  using Call = std::function<void(AdChatTableViewCell&)>;

  Call chatTableViewCellAudioPress;
  // The commands for the row that was pressed long, of ChatTableViewCell::Menu. Those are offered that the
  // screen carries out.
  std::function<int(AdChatTableViewCell&)> chatTableViewCellLongPressResponseType;
  Call cellCopy, cellTransmit, cellAddToEmoticon, cellTuya, cellSearchResult;
};

// A row of the service team as a chat has it: the team's picture and a bubble, below the time.
class AdChatTableViewCell : public TableViewCell {
 public:
  explicit AdChatTableViewCell(bool isMy, bool hasNoticeButton = false);

  // One for all rows.
  static std::weak_ptr<AdChatTableViewCellDelegate> delegate;

  // The layout has been measured.
  void updateCell(const AdCellAttributes& layout, const AdMessage& message);
  void prepareForReuse() override;

  const std::shared_ptr<ImageView> avatarView;
  const std::shared_ptr<AdSharpAngleView> baseView;
  const std::shared_ptr<AdTimePill> timeLabel;
  const std::shared_ptr<Label> audioDurationView;
  const std::shared_ptr<View> audioUnreadView;  // beside a voice note that nobody has heard
  bool allowPlay = false;                       // its voice note has come

 private:
  void longPressHandle();
};
