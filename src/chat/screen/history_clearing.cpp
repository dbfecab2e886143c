#include "chat/screen/history_clearing.h"

#include "platform/base/localized.h"
#include "platform/base/notification_center.h"
#include "platform/base/thread_manager.h"
#include "platform/objects/save_context.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "store/history/conversation_messages.h"
#include "transfer/attachments/chat_attach_recv_list.h"
#include "transfer/attachments/chat_attach_send_list.h"
#include "transfer/file_places.h"
#include "transfer/file_translation.h"
#include "ui_kit/status/hp_progress_hud.h"

namespace {

// Not inside a save: transfers save their last state.
void stopTransfers(const ObjectId& conversation) {
  std::vector<std::shared_ptr<Operation>> stopped;
  accountStore().read([&](ObjectContext& context) {
    const auto messages = ConversationMessages::of(context.object<BaseChat>(conversation));
    for (const BaseChat* message : messages.where("fileTranslations.@count > 0").oldest(context, 0)) {
      for (const FileTranslation* file : message->fileTranslations()) {
        if (file->isOfflineFile()) {
          if (const auto& operation = stopped.emplace_back(file->operation())) operation->cancel();
        } else if (file->state() & kChatStateSend) {
          stopped.push_back(ChatAttachSendList::getInstance().removeOneWithFileId(file->fileId()));
        }
        stopped.push_back(ChatAttachRecvList::getInstance().removeOne(*file));
      }
    }
  });
  for (const auto& operation : stopped) {
    if (operation) operation->waitUntilFinished();
  }
}

}  // namespace

void clearHistory(BaseChat& conversation, qint64 newestRecvSid, std::function<void(bool isCleared)> done) {
  SessionContext* const session = &SessionContext::contextWithIdentifier(kWServerContext);
  const auto isCleared = std::make_shared<bool>();
  ThreadManager::executeInBackgroundWithBlock(
      [session, isCleared, newestRecvSid, id = conversation.objectID()] {
        session->pauseServiceQueue();
        stopTransfers(id);
        const auto partials = file_places::partialsOfMessages();
        const auto remove = [&](SaveContext& save) {
          if (auto* chat = save.object<BaseChat>(id)) ConversationMessages::clear(*chat, newestRecvSid, save);
        };
        *isCleared = !accountStore().save(remove).isFailure();
        file_places::removeAbandoned(partials);
      },
      [session, isCleared, &conversation, done = std::move(done)] {
        session->resumeServiceQueue();
        if (done) done(*isCleared);
        if (!*isCleared) return HPProgressHUD::showErrorWithStatus(localized("清空失败"));
        postNotification(kHistoryClearNotification, QVariant::fromValue(&conversation));
      });
}
