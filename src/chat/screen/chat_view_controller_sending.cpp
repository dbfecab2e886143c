#include "api/router.h"
#include "chat/input/input_bar.h"
#include "chat/input/voice/voice_recording.h"
#include "chat/screen/actions/message_actions.h"
#include "chat/screen/chat_view_controller.h"
#include "chat/screen/chat_writing.h"
#include "chat/screen/sending/outgoing_pictures.h"
#include "directory/person.h"
#include "platform/views/editing/edit_menu.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "ui_kit/people/person_popup.h"

#include <QKeyEvent>

bool ChatViewController::sendText(const QString& text, const QString& atInfos) {
  return sender_->validateFirbid({.text = text, .atInfos = atInfos});
}

void ChatViewController::send() {
  const OutgoingMessage typed{
      .text = inputBar_->realContent(), .atInfos = inputBar_->atInfos().join('|'), .isTyped = true};
  if (sender_->validateFirbid(typed)) inputBar_->clearInputBar();
}

void ChatViewController::compressAndSend(const QString& path, double rotation) {
  outgoing_pictures::compressAndSend(sender_, path, rotation);
}

void ChatViewController::chatTableViewCellResend(ChatTableViewCell& cell) {
  EditMenu::shared().hide();
  BaseChat* const failed = cell.chatRecord();
  const int row = chatView_->indexOf(failed);
  if (!mayTap() || row < 0) return;
  if (chatView_->playingChat == failed) actions_->stopPlay();
  chatView_->chatArray.removeAt(row);
  if (!sender_->resend(*failed)) chatView_->chatArray.insert(row, failed);
  chatView_->reloadData();
}

void ChatViewController::sendBusinessCardEvent() {
  if (type_ != kSingleChat || singleOrGroupChat_->partners().isEmpty()) return;
  const auto chooser = router::chooseBusinessCard.make(singleOrGroupChat_->partners().first());
  businessCard_ = observe(
      person_popup::kSendBusinessCardNotification,
      [this, chooser = std::weak_ptr(chooser)](const Notification& notice) {
        // Several chats may lie on the stack: the card is for the one whose chooser is on top.
        if (!navigationController() || navigationController()->topViewController() != chooser.lock()) return;
        if (const auto* person = accountStore().main().object<Person>(notice.object.value<ObjectId>()))
          sendText(person->name(), {});
      });
  router::push(chooser);
}

void ChatViewController::touchesBegan(Touch& touch) {
  if (!writing_->recording().touchesBegan(touch)) ViewController::touchesBegan(touch);
}

void ChatViewController::touchesMoved(Touch& touch) {
  if (!writing_->recording().touchesMoved(touch)) ViewController::touchesMoved(touch);
}

void ChatViewController::touchesEnded(Touch& touch) {
  if (!writing_->recording().touchesEnded(touch)) ViewController::touchesEnded(touch);
}

void ChatViewController::touchesCancelled(Touch& touch) {
  if (!writing_->recording().touchesCancelled(touch)) ViewController::touchesCancelled(touch);
}

std::shared_ptr<View> ChatViewController::fieldToWriteIn() const {
  const bool isReady = writing_ && !writing_->recording().isRecording();
  return isReady ? inputBar_->inputTextView()->textView() : nullptr;
}

bool ChatViewController::keyPressed(const QKeyEvent& event) {
  if (writing_->keyPressed(event)) return true;
  if (event.key() != Qt::Key_PageUp && event.key() != Qt::Key_PageDown)
    return ViewController::keyPressed(event);
  chatView_->scrollByPage(event.key() == Qt::Key_PageUp);
  return true;
}
