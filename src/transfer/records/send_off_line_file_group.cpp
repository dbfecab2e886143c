#include "transfer/records/send_off_line_file_group.h"

#include "platform/objects/save_context.h"
#include "store/conversations/public_group_chat.h"
#include "transfer/file_translation.h"
#include "transfer/received_file.h"

BaseChat* SendOffLineFileGroup::store(SaveContext& save) {
  if (ReceivedMessage::isOwn(senderId)) {
    isRead = true;
    FileTranslation::keepClearOf(fileId);
    return nullptr;
  }

  ReceivedMessage message(mRecvSid, updateTime, isRead, save);
  if (createrId != 0) {
    if (!message.goToGroupChat(senderId, createrId, chatId, partnerIds)) return nullptr;
  } else {
    auto* group = save.first<PublicGroupChat>({"chatId = %lld", chatId});
    if (!group) return nullptr;
    message.goTo(group, ReceivedMessage::personWithId(senderId, save));
  }
  const ReceivedFile file{fileId, qint64(quint64(fileSizeHigh) << 32 | fileSizeLow), fileName};
  file.addTo(message, save);
  message.clearReadElsewhere();
  return message.conversation();
}
