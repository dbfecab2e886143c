#include "chat/screen/chat_view_controller.h"
#include "platform/views/editing/edit_menu.h"
#include "store/conversations/base_chat.h"

// A failed message is sent as a new one, with the time of now, at the end of the conversation.
void ChatViewController::chatTableViewCellResend(ChatTableViewCell& cell) {
  EditMenu::shared().hide();
  if (isInputBoardShow()) return chatViewPressed();
  BaseChat* const failed = cell.chatRecord();
  const int row = chatView_->indexOf(failed);
  if (row < 0) return;
  chatView_->chatArray.removeAt(row);
  // One with mentions goes through all checks again. What isn't sent stays.
  const bool isSent = failed->atInfos().isEmpty()
                          ? sendBase(failed->content(), {}, false, failed)
                          : validateFirbid(failed->content(), failed->atInfos(), failed);
  if (!isSent) chatView_->chatArray.insert(row, failed);
  chatView_->reloadData();
}
