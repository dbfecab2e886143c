#include "api/router.h"
#include "chat/input/input_bar.h"
#include "chat/screen/chat_view_controller.h"
#include "directory/person.h"
#include "platform/views/editing/clipboard.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/display/display_content_info.h"
#include "ui_kit/alerts/link_offer.h"

void ChatViewController::answerCells() {
  using Cell = ChatTableViewCell;
  cellAnswers_.chatTableViewCellResend = [this](Cell& cell) { chatTableViewCellResend(cell); };
  cellAnswers_.chatTableViewCellAvatarPress = [this](Cell& cell) {
    if (isFromYWDataLine_) return;
    if (isInputBoardShow()) return chatViewPressed();
    if (Person* sender = cell.chatRecord()->sender()) router::openPersonCard(sender);
  };
  cellAnswers_.cellCanAvatarAt = [this] { return type_ != kSingleChat; };
  cellAnswers_.cellAvatarLongPress = [this](Cell& cell) {
    if (const Person* sender = cell.chatRecord()->sender()) inputBar_->addAtPersons({sender});
    inputBar_->inputTextView()->textView()->becomeFirstResponder();
  };
  cellAnswers_.chatTableViewCellDonotShowButton = [this](Cell&) {
    chatView_->handleNoNoticeButtonPress();
    chatView_->reloadData();
  };
  cellAnswers_.chatTableViewCellLongPressResponseType = [this](Cell& cell) {
    if (!isInputBoardShow()) return menuFor(cell);
    chatViewPressed();
    return 0;
  };
  cellAnswers_.cellCopy = [](Cell& cell) {
    clipboard::setText(cell.chatRecord()->displayContentInfo().displayContent);
  };
  cellAnswers_.cellDelete = [this](Cell& cell) { deleteChat(*cell.chatRecord()); };
  cellAnswers_.didSelectLink = [](LinkLabel& label, const LabelLink& link) {
    link_offer::show(link, label.text());
  };
}

int ChatViewController::menuFor(const ChatTableViewCell& cell) const {
  const BaseChat& chat = *cell.chatRecord();
  const auto* single = dynamic_cast<const SingleChatDetail*>(&chat);
  if (single && single->type() >= 0) return 0;  // a call
  if (chat.mapInfo()) return ChatTableViewCell::kMenuTransmit;
  const bool hasFailed = cell.isMy() && (chat.state() & kChatStateFail);
  const int always = chat.fileTranslations().isEmpty()
                         ? ChatTableViewCell::kMenuCopy | ChatTableViewCell::kMenuTransmit
                         : int(ChatTableViewCell::kMenuTransmit);
  return hasFailed ? always | ChatTableViewCell::kMenuDelete : always;
}

void ChatViewController::deleteChat(BaseChat& chat) {
  const int row = chatView_->indexOf(&chat);
  if (row < 0) return;
  const bool isNewest = row == int(chatView_->chatArray.size()) - 1;
  const BaseChat* newest = isNewest ? feed_->newestBut(chat) : nullptr;
  const SaveResult result = accountStore().save([&](SaveContext& save) {
    auto* conversation = save.take(singleOrGroupChat_);
    if (isNewest && conversation) {  // it tells of its last message
      if (newest) {
        conversation->copyFromChat(*save.take(newest), save);
        RecentChat::updateOrCreateWithChat(conversation, save);
      } else if (RecentChat* listed = conversation->recentChat()) {
        save.remove(listed);
      }
    }
    save.remove(&chat);
  });
  if (!result.saved) return;
  chatView_->chatArray.removeAt(row);
  chatView_->deleteRows({{0, row}}, RowAnimation::kFade);
  setChatViewY();
}
