#include "chat/screen/actions/transfer_progress.h"

#include "chat/screen/rows/chat_view.h"
#include "chat/screen/rows/message_files.h"
#include "platform/base/localized.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "transfer/attachments/chat_attach_object.h"
#include "transfer/attachments/chat_attach_send_list.h"
#include "transfer/file_translation.h"
#include "transfer/offline_files/offline_file.h"
#include "ui_kit/alerts/alert_view_util.h"

TransferProgress::TransferProgress(const std::shared_ptr<ChatView>& table) : table_(table) {
  for (const QString& name : {message_files::kDidProgress, kAttachUploadProcessNotification}) {
    observations_.push_back(observe(name, [this](const Notification& notice) {
      table_->attachOperationUpdateProgress(*notice.object.value<FileTranslation*>(),
                                            notice.userInfo["process"].toInt());
    }));
  }
  // Its row was measured for the placeholder.
  observations_.push_back(observe(kThumbnailDidComeNotification, [this](const Notification& notice) {
    table_->attachOperationUpdateProgress(*notice.object.value<FileTranslation*>(), 100);
  }));
  observations_.push_back(observe(message_files::kServerHasNoFile, [this](const Notification& notice) {
    attachDownloadServerNoFile(*notice.object.value<FileTranslation*>());
  }));
  observations_.push_back(observe(kFileDownUploadNotification, [this](const Notification& notice) {
    if (auto* message = notice.object.value<BaseChat*>()) table_->updateFileDownUploadProgress(*message);
  }));
}

void TransferProgress::attachDownloadServerNoFile(FileTranslation& file) {
  if (table_->indexOf(file.chat()) < 0) return;
  if (file.type() == "amr" && file.state() & kChatStateDelete && table_->window()) {
    AlertViewUtil::showAlertNoTitle(localized("语音不存在！"));
  }
  table_->updateFileDownUploadProgress(*file.chat());
}
