#pragma once

#include "platform/views/lists/table_view_cell.h"

// A notice between the messages: a line of its own in the middle.
class ChatSystemMessageCell : public TableViewCell {
 public:
  static inline const QString kReuseIdentifier = "kReuseCellIdentyfierNotice";

  static double heightForText(const QString& text);

  ChatSystemMessageCell();
  void layoutSubviews() override;
};
