#pragma once

#include "platform/views/lists/table_view_cell.h"

class SingleChatDetail;

// One call: when it began, and how it went.
class CallRecordCell : public TableViewCell {
 public:
  static inline const QString kIdentifier = "CallRecordLevelCell";

  CallRecordCell();
  void setSingleChat(const SingleChatDetail& call);
  void layoutSubviews() override;
};
