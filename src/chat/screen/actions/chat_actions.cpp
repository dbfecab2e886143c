#include "chat/screen/actions/chat_actions.h"

#include "api/accountx.h"
#include "api/router.h"
#include "chat/screen/actions/message_actions.h"
#include "chat/screen/chat_writing.h"
#include "chat/screen/rows/chat_view.h"
#include "chat/screen/rows/sharp_angle_view.h"
#include "chat/screen/sending/message_sender.h"
#include "chat/screen/sending/picture_sources.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "platform/views/editing/edit_menu.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/touches/touch.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/history/conversation_messages.h"
#include "ui_kit/status/failed_save.h"

ChatActions::ChatActions(ViewController& screen, BaseChat& chat, Parts parts)
    : chat_(chat), parts_(std::move(parts)), actions_(MessageActions::withTable(screen, parts_.table)) {}

std::shared_ptr<ChatActions> ChatActions::inScreen(ViewController& screen, BaseChat& chat, Parts parts) {
  const std::shared_ptr<ChatActions> made(new ChatActions(screen, chat, std::move(parts)));
  made->answerTable();
  made->answerCells();
  return made;
}

void ChatActions::screenWillAppear() {
  ChatTableViewCell::setDelegate(delegateOf(this, &ChatActions::cellAnswers_));
}

void ChatActions::screenWillDisappear(bool isForGood) {
  stopPlay();
  if (isForGood) ChatTableViewCell::setDelegate({});
}

ChatPhotos& ChatActions::photos() const { return actions_->photos(); }

void ChatActions::stopPlay() { actions_->stopPlay(); }

// Without keyboard and panel taps on the table are for the messages, and those on links always.
void ChatActions::answerTable() {
  tapAnswers_.shouldReceiveTouch = [this](GestureRecognizer&, Touch& touch) {
    return parts_.writing->isInputBoardShow() && !isOnLink(touch);
  };
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([this](GestureRecognizer&) { parts_.writing->chatViewPressed(); });
  tap->delegate = delegateOf(this, &ChatActions::tapAnswers_);
  parts_.table->addGestureRecognizer(tap);
}

bool ChatActions::isOnLink(const Touch& touch) const {
  for (const auto& cell : parts_.table->visibleCells()) {
    const auto* message = dynamic_cast<ChatTableViewCell*>(cell.get());
    if (!message) continue;
    for (const auto& part : message->baseView()->inUsingViewArray()) {
      const auto* label = dynamic_cast<LinkLabel*>(part.get());
      if (label && label->linkAt(touch.location(label))) return true;
    }
  }
  return false;
}

void ChatActions::answerCells() {
  using Cell = ChatTableViewCell;
  const auto mayTap = [this] { return parts_.writing->mayTap(); };
  actions_->mayTap = mayTap;
  actions_->answer(cellAnswers_);
  cellAnswers_.chatTableViewCellResend = [this](Cell& cell) { chatTableViewCellResend(cell); };
  cellAnswers_.chatTableViewCellMediaPress = [this](Cell&) { chatTableViewCellMediaPress(); };
  cellAnswers_.chatTableViewCellAvatarPress = [this, mayTap](Cell& cell) {
    if (parts_.isFromYWDataLine || !mayTap()) return;
    if (Person* sender = cell.chatRecord()->sender()) router::openPersonCard(sender);
  };
  cellAnswers_.cellCanAvatarAt = [this] { return chat_.kind() != kRecentSingleChat; };
  cellAnswers_.cellAvatarLongPress = [this](Cell& cell) {
    parts_.writing->mention(cell.chatRecord()->sender());
  };
  cellAnswers_.chatTableViewCellDonotShowButton = [this, mayTap](Cell&) {
    if (!mayTap()) return;
    parts_.table->handleNoNoticeButtonPress();
    parts_.table->reloadData();
  };
  cellAnswers_.chatTableViewCellLongPressResponseType = [mayTap](Cell& cell) {
    return mayTap() ? MessageActions::menuFor(cell) : 0;
  };
  cellAnswers_.cellDelete = [this](Cell& cell) { deleteChat(*cell.chatRecord()); };
  cellAnswers_.cellTuya = [this](Cell& cell) {
    MessageActions::usePictureOf(cell.chatRecord(),
                                 [pictures = std::weak_ptr(parts_.pictures)](const QString& path) {
                                   if (const auto kept = pictures.lock()) kept->doodleOn(path);
                                 });
  };
}

void ChatActions::chatTableViewCellResend(ChatTableViewCell& cell) {
  EditMenu::shared().hide();
  BaseChat* const failed = cell.chatRecord();
  const int row = parts_.table->indexOf(failed);
  if (!parts_.writing->mayTap() || row < 0) return;
  if (parts_.table->playingChat == failed) stopPlay();
  parts_.table->chatArray.removeAt(row);
  if (!parts_.sender->resend(*failed)) parts_.table->chatArray.insert(row, failed);
  parts_.table->reloadData();
}

// Nobody can be called back from here; who is barred is told so.
void ChatActions::chatTableViewCellMediaPress() {
  const auto isBarred = [](const Person* person) { return person && person->personState() & kStateNoChat; };
  if (!parts_.writing->mayTap() || parts_.isFromYWDataLine) return;
  if (isBarred(Accountx::currentAccount()->person()) || isBarred(chat_.partners().value(0))) {
    parts_.sender->validateFirbid({});
  }
}

void ChatActions::deleteChat(BaseChat& message) {
  const int row = parts_.table->indexOf(&message);
  if (row < 0) return;
  stopPlay();
  const SaveResult result =
      accountStore().save([&message](SaveContext& save) { ConversationMessages::remove(message, save); });
  if (tellOfFailure(result)) return;
  parts_.table->removeRecord(row);
  parts_.didMove();
}
