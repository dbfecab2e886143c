#pragma once

#include "chat/conversations/summary_label.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/text/label.h"
#include "ui_kit/swipe/swipe_table_cell.h"

class BaseChat;

// A stored conversation or notice: its name, its time, and a line of what it says.
class ChatManageTableCell : public SwipeTableCell {
 public:
  static inline const QString kIdentifier = "Cell";

  explicit ChatManageTableCell(TableView& table);

  BaseChat* chat() const { return chat_; }
  void setChat(BaseChat& chat);

  void layoutSubviews() override;

 private:
  BaseChat* chat_ = nullptr;
  const std::shared_ptr<Label> timeLabel_ = std::make_shared<Label>();
  const std::shared_ptr<SummaryLabel> summaryLabel_ = std::make_shared<SummaryLabel>();
};
