#pragma once

#include "ui_kit/cells/custom_cell.h"

class Button;
class ValidationChatDetail;

struct CheckMessageTableCellDelegate {
  std::function<void(int section)> lookUpCheckMessage;
};

// The row of a friend request: who, what was written, and how it stands or a button that opens it.
class CheckMessageTableCell : public CustomCell {
 public:
  static inline const QString kIdentifier = "RecentLevelCell";
  // The second line wraps: for the row's height.
  static double detailLabelWidth();
  static QString detailTextOf(const ValidationChatDetail& item);

  CheckMessageTableCell();

  std::weak_ptr<CheckMessageTableCellDelegate> delegate;

  void setChat(const ValidationChatDetail& item, int section);
  int section() const { return section_; }

  void layoutSubviews() override;

 private:
  std::shared_ptr<View> handledLabel(int status);

  std::shared_ptr<Button> detailButton_;
  std::shared_ptr<Label> handledLabel_;
  int section_ = 0;
};
