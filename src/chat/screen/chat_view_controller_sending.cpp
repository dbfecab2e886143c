#include "api/router.h"
#include "chat/input/input_bar.h"
#include "chat/screen/actions/message_actions.h"
#include "chat/screen/chat_view_controller.h"
#include "chat/screen/sending/outgoing_pictures.h"
#include "directory/person.h"
#include "platform/views/editing/edit_menu.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "ui_kit/people/person_popup.h"

bool ChatViewController::sendText(const QString& text, const QString& atInfos) {
  return sender_->validateFirbid({.text = text, .atInfos = atInfos});
}

void ChatViewController::send() {
  if (sendText(inputBar_->realContent(), inputBar_->atInfos().join('|'))) inputBar_->clearInputBar();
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
