#include "transfer/offline_files/offline_file.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "directory/person.h"
#include "platform/base/delegate.h"
#include "platform/base/notification_center.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/single_chat_detail.h"
#include "transfer/attachments/chat_attach_recv_list.h"
#include "transfer/file_places.h"
#include "transfer/file_translation.h"
#include "utilities/files.h"

namespace {

enum Kind : quint16 { kOfChat = 1, kFromOwnComputer = 4, kToOwnComputer = 6 };

// A message is sent only when its receivers know of the file, wherever its bytes are.
void failUnlessTold(TransferState& state) {
  if (!state.has(kChatStateSucc)) state.set(kChatStateFail);
}

void postProgress(FileTranslation& row) {
  postNotification(kFileDownUploadNotification, QVariant::fromValue(row.chat()));
}

// Whoever has sent it learns that it has come, wherever the user is by then. Deleted and fetched again, it is
// no news.
void reportReceived(FileTranslation& row) {
  const BaseChat* message = row.chat();
  const Person* sender = message ? message->sender() : nullptr;
  const bool isOwn = sender && sender->personId() == Accountx::currentAccount()->personId();
  if (!isOwn && !std::exchange(row.notifyed, true)) CommManager::fileDownloadedFeedback(&row);
}

// The user may have put a file of his own where this one is to go. If that has been sent and has gone since,
// its message would show and send this one.
void leaveOthersAlone(FileTranslation& row, SaveContext& save) {
  const QString place = row.filePath(), partial = row.tmpFilePath();
  const bool isPartial = files::fileExist(partial);
  // Here, though its state doesn't tell: the program was killed as it came, or the user has put back what the
  // server no longer has. An earlier version of the same table may have its size, too.
  const bool mayBeHere = row.offset() > 0 || row.state() & kChatStateDelete;
  const bool isHere = row.state() & kChatStateFileTransmited ||
                      (mayBeHere && !isPartial && qint64(files::fileSize(place)) == row.size());
  // One that was only forwarded has its size.
  const bool isFree = save.count<FileTranslation>({"filePath = %@ and fileId != %lld and size != %lld", place,
                                                   row.fileId(), row.size()}) == 0;
  if (files::fileExist(place) ? isHere : isFree) return;
  file_places::takeForReceived(row, save);
  if (isPartial) files::moveFrom(partial, row.tmpFilePath());
  // That of the conversation shows the same file.
  for (auto* copy : save.find<FileTranslation>({"filePath = %@ and fileId = %lld", place, row.fileId()}))
    copy->setFilePath(row.filePath());
}

}  // namespace

std::optional<FileFacts> OfflineFile::facts(Way way) {
  isUpload_ = way == kToProxy;
  std::optional<FileFacts> facts;
  // Not a read: the operation may have been queued from inside the save that makes the row.
  accountStore().save([&](SaveContext& save) {
    auto* row = save.object<FileTranslation>(rowId());
    if (!row) return;
    if (!isUpload_) leaveOthersAlone(*row, save);
    const auto* single = dynamic_cast<const SingleChatDetail*>(row->chat());
    const bool isDataLine = single && single->usbLink() != -1;
    const auto ownId = quint32(account_->personId());
    facts = factsOf(*row);
    if (isUpload_) {
      facts->receiverIds = receiverIds_ = isDataLine ? QList<quint32>{ownId} : partnersOf(*row);
      facts->fromId = ownId;
      facts->toId = quint32(receiverIds_.size());
      facts->kind = isDataLine ? kToOwnComputer : kOfChat;
    } else {
      facts->fromId = senderOf(*row);
      facts->toId = ownId;
      facts->liesAmongOthers = true;
      facts->kind = isDataLine ? kFromOwnComputer : kOfChat;
    }
  });
  return facts;
}

void OfflineFile::didEnd(const TransferEnd& end) {
  if (end.result == TransferEnd::kTooLarge) showTooLarge(end.limit);
  if (end.result == TransferEnd::kNoRoom) showNoRoom();
  if (end.result == TransferEnd::kDone) {
    updateProcess(100);
    isUpload_ ? sendMessage() : tell(reportReceived);
  } else if (end.result == TransferEnd::kNotOnServer) {
    tell([this](FileTranslation& row) {
      ask(delegate, &AttachDownloadOperationDelegate::attachDownloadServerNoFile, &row);
    });
  } else if (isUpload_) {
    settle([](TransferState& state) {
      // One that is only paused says so, and goes on at a tap.
      if (state.has(kChatStateFileTransmited | kChatStateDelete)) failUnlessTold(state);
    });
  }
  notifyProgress();
}

void OfflineFile::sendMessage() {
  tell([this](FileTranslation& row) {
    // Who has left the chat meanwhile would be one of its members again.
    const BaseChat* conversation = row.chat() ? row.chat()->conversation() : nullptr;
    const bool isLeft = conversation && conversation->isClosed();
    if (hasNetwork() && account_->person() && !isLeft) {
      CommManager::uploadFileWithFileTranslaton(&row, receiverIds_);
    } else {
      settle(failUnlessTold);
    }
  });
}

bool OfflineFile::fetchAsAttachment() {
  static const auto* telling =
      new auto(std::make_shared<AttachDownloadOperationDelegate>(AttachDownloadOperationDelegate{
          .attachDownload =
              [](FileTranslation* row, int percent) {
                if (percent == 100) reportReceived(*row);
                postProgress(*row);
              },
          .attachDownloadServerNoFile = [](FileTranslation* row) { postProgress(*row); }}));
  return readStored([&](ObjectContext& context) {
    const auto* row = context.object<FileTranslation>(rowId());
    if (!row || row->type() != "video") return false;
    ChatAttachRecvList::getInstance().push(*row, ChatAttachObject::kVideo, *telling);
    return true;
  });
}

void OfflineFile::notifyProgress() { tell(postProgress); }

void OfflineFile::showProgress(FileTranslation& row, int percent) {
  ask(delegate, &AttachDownloadOperationDelegate::attachDownload, &row, percent);
}
