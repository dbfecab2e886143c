#pragma once

#include "platform/views/text/label.h"
#include "ui_kit/cells/custom_cell.h"

class BaseChat;

// A broadcast, a system message, a notice of the office system or an announcement in the list of its kind.
class SessionSubTableCell : public CustomCell {
 public:
  static inline const QString kIdentifier = "RecentLevelCell";

  SessionSubTableCell();
  void setChat(const BaseChat& chat);
  void layoutSubviews() override;

 private:
  const std::shared_ptr<Label> timeLabel_ = std::make_shared<Label>();
};
