#include "api/router.h"
#include "chat/input/input_bar.h"
#include "chat/screen/chat_view_controller.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/device/desktop.h"
#include "platform/views/editing/clipboard.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/display/display_content_info.h"
#include "ui_kit/other_bussiness.h"

namespace {

const QString kHttp = "http://";

// Anybody may have written it: nothing but web pages is opened.
void openWebPage(const QString& address) {
  if (address.startsWith(kHttp, Qt::CaseInsensitive) || address.startsWith("https://", Qt::CaseInsensitive)) {
    desktop::openUrl(address);
  }
}

}  // namespace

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
  cellAnswers_.didSelectLink = [this](LinkLabel& label, const LabelLink& link) { openLink(label, link); };
  sheetAnswers_.didDismiss = [this](RightAngleActionSheet&, int index) {
    if (const auto chosen = std::exchange(sheetChoices_, {}); index >= 0 && index < int(chosen.size())) {
      chosen[size_t(index)]();
    }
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

// Links in texts.

void ChatViewController::openLink(const LinkLabel& label, const LabelLink& link) {
  const QString& target = link.target;
  const auto copy = [](const QString& text) { return [text] { clipboard::setText(text); }; };
  if (link.kind == LabelLink::Kind::kPhoneNumber || target.startsWith("tel:")) {
    const QString number = target.startsWith("tel:") ? target.mid(4) : target;
    return choose(number, "可能是电话号码，您可以",
                  {{"呼叫", [number] { desktop::openUrl("tel://" + number); }},
                   {"发送短信", [number] { desktop::openUrl("sms://" + number); }},
                   {"复制", copy(number)}});
  }
  if (target.startsWith("mailto:")) {
    const QString address = target.mid(7);
    return choose(localized("邮件"), {},
                  {{"复制", copy(address)}, {"发邮件", [address] { OtherBussiness::sendMailTo(address); }}});
  }
  const bool isWritten = label.text().contains(target) || !target.startsWith(kHttp, Qt::CaseInsensitive);
  choose(localized("网址"), {},
         {{"直接访问", [target] { openWebPage(target); }},
          {"复制", copy(isWritten ? target : target.mid(kHttp.size()))}});
}

void ChatViewController::choose(const QString& title, const QString& subTitle, const Choices& choices) {
  QStringList titles;
  sheetChoices_.clear();
  for (const auto& [name, action] : choices) {
    titles << localized(name);
    sheetChoices_.push_back(action);
  }
  const auto sheet = RightAngleActionSheet::withTitle(
      title, delegateOf(this, &ChatViewController::sheetAnswers_), localized("cancel"), {}, titles);
  sheet->setSheetSubTitle(subTitle);
  sheet->show();
}
