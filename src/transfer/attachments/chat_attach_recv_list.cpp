#include "transfer/attachments/chat_attach_recv_list.h"

#include "platform/base/thread_manager.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "transfer/attachments/attach_download_operation.h"
#include "transfer/file_translation.h"

ChatAttachRecvList& ChatAttachRecvList::getInstance() {
  static auto* list = new ChatAttachRecvList;  // its operations may outlast main()
  return *list;
}

ChatAttachRecvList::ChatAttachRecvList()
    : list_(ThreadManager::getInstance().chatAttachRecvQueue(),
            [](WaitingList& list) { return std::make_shared<AttachDownloadOperation>(list); }) {}

WaitingList::Match ChatAttachRecvList::sameAs(const FileTranslation& file) {
  return [identity = file_places::Identity(file)](const TransferFile& entry) {
    return static_cast<const ChatAttachObject&>(entry).identity.isOneWith(identity);
  };
}

void ChatAttachRecvList::clearControl() {
  // Those that have waited for another try look as if they were running.
  QList<WaitingList::File> tried = list_.clear();
  tried.removeIf([](const auto& file) { return file->tryCount == 0; });
  if (tried.isEmpty()) return;
  accountStore().saveLater([tried](SaveContext& save) {
    for (const auto& file : tried) {
      const auto& entry = static_cast<const ChatAttachObject&>(*file);
      auto* row = save.object<FileTranslation>(entry.rowId());
      if (!row) continue;
      row->setState(entry.type == ChatAttachObject::kThumb ? row->state() & ~kChatStateThumbWaiting
                                                           : row->state() | kChatStatePause);
    }
  });
}
