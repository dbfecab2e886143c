#include "transfer/attachments/chat_attach_send_list.h"

#include "platform/base/thread_manager.h"
#include "store/conversations/chat_state.h"
#include "transfer/attachments/attach_upload_operation.h"
#include "transfer/attachments/outgoing_attachment.h"
#include "transfer/file_translation.h"

namespace {

QString keyOf(const FileTranslation& file) {
  return file.type() + '-' + QString::number(file.sId() >= 1 ? file.sId() : file.fileId());
}

}  // namespace

ChatAttachSendList& ChatAttachSendList::getInstance() {
  static auto* list = new ChatAttachSendList;  // its operations may outlast main()
  return *list;
}

ChatAttachSendList::ChatAttachSendList()
    : list_(ThreadManager::getInstance().chatAttachSendQueue(),
            [](WaitingList& list) { return std::make_shared<AttachUploadOperation>(list); }) {}

void ChatAttachSendList::push(const FileTranslation& file, Complete complete) {
  const auto entry = std::make_shared<OutgoingAttachment>(file);
  list_.push(entry, [&] {
    std::lock_guard lock(mutex_);
    if (complete) completeBlockDic_[keyOf(file)] = std::move(complete);
  });
  // The message travels beside its file, and the list ends with the process: the store has to know that the
  // file is still to go up.
  if (!file.chat()) return;
  entry->change([](TransferState& state) {
    if (!state.has(kChatStateFileStarted | kChatStateFileTransmited)) state.set(kChatStateWaiting);
  });
}

ChatAttachSendList::Complete ChatAttachSendList::completeBlockWithFile(const FileTranslation& file) const {
  std::lock_guard lock(mutex_);
  return completeBlockDic_.value(keyOf(file));
}

void ChatAttachSendList::deleteCompleteBlockWithFile(const FileTranslation& file) {
  std::lock_guard lock(mutex_);
  completeBlockDic_.remove(keyOf(file));
}

void ChatAttachSendList::clearControl() {
  const auto abandon = [](TransferFile& file) { static_cast<OutgoingAttachment&>(file).abandon(); };
  for (const auto& waiting : list_.clear(abandon)) {
    abandon(*waiting);
    waiting->didEnd({TransferEnd::kStopped});
  }
}
