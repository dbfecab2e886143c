#include "transfer/attachments/outgoing_attachment.h"

#include "api/accountx.h"
#include "platform/base/notification_center.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "transfer/attachments/chat_attach_send_list.h"
#include "transfer/file_translation.h"

namespace {

quint16 uploadKind(const QString& type) {
  static const QStringList kinds = {"png",          "imgFile",       "amr",         "video",
                                    "afficheImage", "afficheAttach", "circleImage", "circleCover"};
  return quint16(kinds.indexOf(type) + 1);
}

}  // namespace

OutgoingAttachment::OutgoingAttachment(const FileTranslation& row)
    : StoredFile(row), isOfMessage_(row.chat()) {}

std::optional<FileFacts> OutgoingAttachment::facts(Way) {
  std::optional<FileFacts> facts;
  // Not a read: the row may have been pushed from inside the save that makes it.
  accountStore().save([&](SaveContext& save) {
    auto* row = save.object<FileTranslation>(rowId());
    if (!row) return;
    // That of a message may tell of the message itself.
    if (!isOfMessage_ && row->state() & kChatStateFail) row->setState(row->state() & ~kChatStateFail);
    facts = factsOf(*row);
    facts->fromId = quint32(account_->personId());
    facts->receiverIds = partnersOf(*row);
    facts->kind = uploadKind(row->type());
    facts->retries = FileFacts::kRetriesByItself;
  });
  return facts;
}

bool OutgoingAttachment::isPaused() const {
  return readStored([&](ObjectContext& context) {
    const auto* row = context.object<FileTranslation>(rowId());
    return !row || row->state() & kChatStatePause;
  });
}

void OutgoingAttachment::didEnd(const TransferEnd& end) {
  if (end.result == TransferEnd::kTooLarge) showTooLarge(end.limit);
  if (end.result == TransferEnd::kDone) updateProcess(100);
  if (end.result == TransferEnd::kStopped) {
    if (!isAbandoned_.exchange(false)) return;
    if (!isOfMessage_ && isSignedIn() && tryCount < FileFacts::kRetriesByItself)
      return ChatAttachSendList::getInstance().retry(shared_from_this());
    const auto isUp = std::make_shared<bool>(false);
    settle([isUp](TransferState& state) {
      *isUp = state.has(kChatStateFileTransmited);
      if (!*isUp) state.set(kChatStatePause | kChatStateFail);
    });
    if (*isUp) return;
  }
  tell([isUp = end.result == TransferEnd::kDone](FileTranslation& row) {
    if (const auto complete = ChatAttachSendList::getInstance().completeBlockWithFile(row))
      complete(&row, isUp);
  });
}

void OutgoingAttachment::showProgress(FileTranslation& row, int percent) {
  if (row.chat())
    postNotification(kAttachUploadProcessNotification, QVariant::fromValue(&row), {{"process", percent}});
}
