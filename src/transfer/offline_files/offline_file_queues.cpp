#include "transfer/offline_files/offline_file_queues.h"

#include "platform/base/thread_manager.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "transfer/file_translation.h"

OperationQueue& offline_file_queues::uploads() {
  static auto* const queue = new OperationQueue("offlineFileSend", 5);  // workers may ask until the very end
  return *queue;
}

OperationQueue& offline_file_queues::downloads() { return ThreadManager::getInstance().offlineFileQueue(); }

OperationQueue& offline_file_queues::of(const FileTranslation& file) {
  return file.chat() && file.chat()->state() & kChatStateSend ? uploads() : downloads();
}

void offline_file_queues::cancelAll() {
  uploads().cancelAll();
  downloads().cancelAll();
}
