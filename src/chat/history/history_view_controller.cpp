#include "chat/history/history_view_controller.h"

#include "api/router.h"
#include "chat/screen/actions/chat_photos.h"
#include "chat/screen/actions/message_actions.h"
#include "chat/screen/chat_view_controller.h"
#include "chat/screen/history_clearing.h"
#include "chat/screen/rows/chat_view.h"
#include "chat/screen/rows/message_files.h"
#include "chat/screen/rows/sharp_angle_view.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/scrolling/scroll_view.h"
#include "platform/views/tree/image_view.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/public_group_chat.h"
#include "store/history/conversation_messages.h"
#include "store/history/message_pages.h"
#include "store/receiving/un_recv_message_list.h"
#include "transfer/file_translation.h"
#include "ui_kit/alerts/choice_sheet.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/status/failed_save.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/files.h"
#include "utilities/text.h"

#include <algorithm>

namespace {

using Cell = ChatTableViewCell;

// It is on the phone, and all of it.
bool isAtHand(const BaseChat& message, const FileTranslation& file) {
  return (message.state() & (kChatStateSend | kChatStateFileTransmited)) &&
         !text::isNullString(file.filePath()) && files::fileExist(file.filePath());
}

// The chat offers no way to delete a place that has failed.
int menuFor(const Cell& cell) {
  const BaseChat& message = *cell.chatRecord();
  const bool isFailedPlace = message.mapInfo() && cell.isMy() && message.state() & kChatStateFail;
  return MessageActions::menuFor(cell) | (isFailedPlace ? Cell::kMenuDelete : 0);
}

}  // namespace

void HistoryViewController::viewDidLoad() {
  MessagePagesController::viewDidLoad();
  deleteBtn_ = addButton(5, 277, 30, [this] {
    choice_sheet::showDestructive({}, {"删除全部消息", [screen = weak(this)] {
                                         if (const auto alive = screen.lock()) alive->clear();
                                       }});
  });
  newestSeen_ = singleOrGroupChat()->recvSid();
  // The chat fetches pictures and voice notes as it shows them, but that of a closed conversation can't be
  // opened.
  chatView()->canDownload = singleOrGroupChat()->isClosed();
  answerCells();
  pages_ = MessagePages::following(ConversationMessages::of(singleOrGroupChat()));
  const int row = chatToJumpTo ? pages_.jumpTo(*chatToJumpTo) : -1;
  showPage();
  if (row < 0) {
    scrollToEnd();
  } else {
    chatView()->scrollToRow({0, row}, ScrollPosition::kMiddle, false);
  }
  // After a long absence the chat fetches what its reader comes to; here he would turn the pages over a gap
  // without a hint of it.
  missed_ = std::make_unique<AnnouncedMessages>(
      [this] { return QList{UnRecvMessageList::ofConversation(*singleOrGroupChat())}; },
      [this] { renewPage([this](BaseChat* read) { return read ? pages_.stayAt(*read) : -1; }); });
  missed_->fetch();
}

void HistoryViewController::viewDidAppear(bool animated) {
  MessagePagesController::viewDidAppear(animated);
  if (needClearUnReadNum) singleOrGroupChat()->clearUnReadNumAndSaveIfNeed();
  const BaseChat* wanted = std::exchange(chatToJumpTo, nullptr);
  if (Cell* cell = wanted ? chatView()->cellOf(wanted) : nullptr) cell->baseView()->blinkSeconds();
}

void HistoryViewController::viewWillDisappear(bool animated) {
  MessagePagesController::viewWillDisappear(animated);
  actions_->stopPlay();
}

QString HistoryViewController::name() const {
  const auto* group = dynamic_cast<PublicGroupChat*>(singleOrGroupChat());
  return group ? group->name() : MessagePagesController::name();
}

void HistoryViewController::showPage() {
  MessagePagesController::showPage();
  deleteBtn_->setEnabled(pages_.total() > 0);
  for (const BaseChat* message : pages_.messages()) newestSeen_ = std::max(newestSeen_, message->recvSid());
}

// What one does to a message. Where the chat can fetch it, a tap here opens only what is on the phone.

void HistoryViewController::answerCells() {
  actions_ = MessageActions::withTable(*this, chatView());
  actions_->answer(cellAnswers_);
  if (!chatView()->canDownload) {
    cellAnswers_.chatTableViewCellImageView = [this](Cell& cell, ImageView&, FileTranslation& file) {
      if (isAtHand(*cell.chatRecord(), file)) actions_->photos().viewImageWithFiletranslation(file);
    };
    cellAnswers_.chatTableViewCellAudioPress = [play = cellAnswers_.chatTableViewCellAudioPress](Cell& cell) {
      const FileTranslation* file = cell.chatRecord()->fileTranslations().value(0);
      if (file && message_files::isComplete(*file)) play(cell);
    };
  }
  cellAnswers_.chatTableViewCellFilePress = [this](Cell& cell) { filePress(cell); };
  cellAnswers_.chatTableViewCellAvatarPress = [](Cell& cell) {
    if (Person* sender = cell.chatRecord()->sender()) router::openPersonCard(sender);
  };
  cellAnswers_.chatTableViewCellLongPressResponseType = menuFor;
  cellAnswers_.cellDelete = [this](Cell& cell) { cellDelete(*cell.chatRecord()); };
}

void HistoryViewController::filePress(Cell& cell) {
  BaseChat* message = cell.chatRecord();
  const FileTranslation* file = message->fileTranslations().value(0);
  if (!file) return;
  if (isAtHand(*message, *file)) return actions_->open(*file);
  const int state = message->state();
  const bool wasThere = (state & kChatStateSend) ||
                        ((state & kChatStateFileTransmited) && !text::isNullString(file->filePath()));
  if (!wasThere && !(state & kChatStateDelete)) return;
  accountStore().save([message](SaveContext& save) {
    if (auto* marked = save.take(message)) marked->setState(qint16(marked->state() | kChatStateDelete));
  });
  HPProgressHUD::showErrorWithStatus(localized("文件不存在"), 0.5);
  chatView()->updateFileDownUploadProgress(*message);
}

void HistoryViewController::cellDelete(BaseChat& message) {
  actions_->stopPlay();
  if (tellOfFailure(accountStore().save(
          [&message](SaveContext& save) { ConversationMessages::remove(message, save); })))
    return;
  pages_.forgetDeleted();
  showPage();
}

// Clearing.

void HistoryViewController::clear() {
  actions_->stopPlay();
  deleteBtn_->setEnabled(false);
  clearHistory(*singleOrGroupChat(), newestSeen_,
               [screen = weak(this), chat = chatViewController](bool isCleared) {
                 if (const auto below = chat.lock(); below && isCleared) below->cleanRecord();
                 const auto self = screen.lock();
                 if (!self) return;
                 if (isCleared) return self->leave();
                 self->deleteBtn_->setEnabled(true);
               });
}

void HistoryViewController::leave() {
  const NavigationController* stack = navigationController();
  if (!stack || stack->topViewController().get() != this) return;
  const auto& screens = stack->viewControllers();
  const auto chat = std::find_if(screens.rbegin(), screens.rend(), [](const auto& screen) {
    return dynamic_cast<ChatViewController*>(screen.get());
  });
  if (chat == screens.rend()) return way_back::pop(*this);
  way_back::popTo(**chat);
}
