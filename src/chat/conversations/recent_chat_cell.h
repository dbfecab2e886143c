#pragma once

#include "ui_kit/status/dragable_badge_view.h"
#include "ui_kit/swipe/swipe_table_cell.h"

class ImageView;
class RecentChat;
class RecentChatCell;
class SummaryLabel;

struct RecentChatCellDelegate {
  std::function<void(RecentChatCell&, ImageView& avatar)> didPressAvatar;
};

// One conversation, or a whole category of items, as lists show it: picture, name, what was said last and
// when, how much is unread, and whether the user has begun to write something.
//
//   cell->setRecentChat(row);
//   cell->setupViews();
class RecentChatCell : public SwipeTableCell {
 public:
  RecentChatCell(CellStyle style, const QString& reuseIdentifier, TableView& table);

  std::weak_ptr<RecentChatCellDelegate> avatarDelegate;
  bool isShowSenderName = true;  // before what others have written
  // Whether the user reads the conversation by dragging or tapping its badge away.
  void setCanDropBadge(bool canDrop) { badgeView_->setUserInteractionEnabled(canDrop); }

  RecentChat* recentChat() const { return recentChat_; }
  void setRecentChat(RecentChat* recentChat);

  void setupViews();
  // Parts of it, for changes that concern no more.
  void updateUnReadNum();
  void updateTimeLabel();
  void updateAvatar();
  void updateUnsendView();
  void updateDetailLabel();

  // Shows the card of the partner, or the members. False for a row that stands for no people.
  bool openPeople() const;

  void setHighlighted(bool highlighted, bool animated = false) override;
  void layoutSubviews() override;

 private:
  void placeBadge();

  RecentChat* recentChat_ = nullptr;
  int unReadNums_ = 0;
  std::shared_ptr<Label> timeLabel_;
  std::shared_ptr<SummaryLabel> detailLabel_;
  std::shared_ptr<ImageView> unsendView_;
  std::shared_ptr<DragableBadgeView> badgeView_;
  std::shared_ptr<DragableBadgeDelegate> badge_ = std::make_shared<DragableBadgeDelegate>();
};
