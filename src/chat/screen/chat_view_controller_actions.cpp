#include "api/accountx.h"
#include "api/router.h"
#include "chat/input/input_bar.h"
#include "chat/input/voice/voice_recording.h"
#include "chat/screen/actions/chat_photos.h"
#include "chat/screen/actions/message_actions.h"
#include "chat/screen/chat_messages.h"
#include "chat/screen/chat_view_controller.h"
#include "chat/screen/chat_writing.h"
#include "chat/screen/sending/picture_sources.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "store/account/account_store.h"
#include "store/conversations/single_chat_detail.h"
#include "store/history/conversation_messages.h"
#include "ui_kit/status/failed_save.h"

void ChatViewController::answerCells() {
  using Cell = ChatTableViewCell;
  actions_ = MessageActions::withTable(*this, chatView_);
  actions_->mayTap = [this] { return mayTap(); };
  actions_->photos().didClose = [this] { messages_->judgeSoon(); };
  actions_->answer(cellAnswers_);
  cellAnswers_.chatTableViewCellResend = [this](Cell& cell) { chatTableViewCellResend(cell); };
  cellAnswers_.chatTableViewCellMediaPress = [this](Cell&) { chatTableViewCellMediaPress(); };
  cellAnswers_.chatTableViewCellAvatarPress = [this](Cell& cell) {
    if (isFromYWDataLine_ || !mayTap()) return;
    if (Person* sender = cell.chatRecord()->sender()) router::openPersonCard(sender);
  };
  cellAnswers_.cellCanAvatarAt = [this] { return type_ != kSingleChat; };
  cellAnswers_.cellAvatarLongPress = [this](Cell& cell) {
    if (inputBar_->mode() != InputBar::kText) return;
    if (const Person* sender = cell.chatRecord()->sender()) inputBar_->addAtPersons({sender});
    writing_->beginWriting();
  };
  cellAnswers_.chatTableViewCellDonotShowButton = [this](Cell&) {
    if (!mayTap()) return;
    chatView_->handleNoNoticeButtonPress();
    chatView_->reloadData();
  };
  cellAnswers_.chatTableViewCellLongPressResponseType = [this](Cell& cell) {
    return mayTap() ? MessageActions::menuFor(cell) : 0;
  };
  cellAnswers_.cellDelete = [this](Cell& cell) { deleteChat(*cell.chatRecord()); };
  cellAnswers_.cellTuya = [this](Cell& cell) {
    const QImage picture = MessageActions::pictureOf(*cell.chatRecord());
    if (!picture.isNull()) pictures_->openDoodleBoard(picture);
  };
}

bool ChatViewController::mayTap() {
  if (!writing_->isInputBoardShow()) return !writing_->recording().isRecording();
  writing_->chatViewPressed();
  return false;
}

// Nobody can be called back from here; who is barred is told so.
void ChatViewController::chatTableViewCellMediaPress() {
  const auto isBarred = [](const Person* person) { return person && person->personState() & kStateNoChat; };
  if (!mayTap() || isFromYWDataLine_) return;
  if (isBarred(Accountx::currentAccount()->person()) || isBarred(singleOrGroupChat_->partners().value(0))) {
    sendText("", {});
  }
}

void ChatViewController::deleteChat(BaseChat& chat) {
  const int row = chatView_->indexOf(&chat);
  if (row < 0) return;
  actions_->stopPlay();
  const SaveResult result =
      accountStore().save([&chat](SaveContext& save) { ConversationMessages::remove(chat, save); });
  if (tellOfFailure(result)) return;
  chatView_->removeRecord(row);
  setChatViewY();
}
