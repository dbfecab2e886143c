#pragma once

#include "feed/notices/singel_message_view.h"
#include "platform/views/lists/table_view.h"
#include "ui_kit/swipe/swipe_table_cell.h"

// A notice in its list; dragged aside, it can be deleted.
class MessageTableViewCell : public SwipeTableCell {
 public:
  static inline const QString kIdentifier = "MessageTableViewCell";

  explicit MessageTableViewCell(TableView& table)
      : SwipeTableCell(CellStyle::kDefault, kIdentifier, table),
        messageView(std::make_shared<SingelMessageView>(table.width())) {
    contentView()->addSubview(messageView);
  }

  void setMessageList(const MessageList& notice) {
    messageList = &notice;
    messageView->setMessageList(notice);
  }

  const std::shared_ptr<SingelMessageView> messageView;
  const MessageList* messageList = nullptr;
};
