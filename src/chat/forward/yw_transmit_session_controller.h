#pragma once

#include "chat/conversations/recent_chat_cell.h"
#include "platform/views/tree/view.h"
#include "store/conversations/recent_chat.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"

class YWTransmitRootController;

// The forward picker's tab of the conversations in which the user can write. They are read when the tab comes
// into view, and don't move under the finger.
class YWTransmitSessionController : public IOS7StyleTableViewController {
 public:
  explicit YWTransmitSessionController(YWTransmitRootController& picker);  // which owns this

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;

 private:
  YWTransmitRootController& picker_;
  QList<RecentChat*> recentChats_;
  std::shared_ptr<View> noSessionView_;
  RecentChatCellDelegate avatars_;
};
