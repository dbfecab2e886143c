#include "transfer/records/offline_file_feedback.h"

#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "store/conversations/single_chat.h"
#include "store/receiving/received_message.h"
#include "utilities/text.h"

namespace {

const QString kOfflineFileFeedbackFlag = "kOfflineFileFeedbackFlag";

}  // namespace

BaseChat* OfflineFileFeedback::store(SaveContext& save) {
  if (ReceivedMessage::isOwn(fromId)) return nullptr;
  auto* chat =
      save.first<SingleChat>({"subquery(partners, $person, $person.personId = %lld).@count = 1", fromId});
  if (!chat) return nullptr;

  const QString text = localized(recvType == 0 ? QStringLiteral("对方在电脑端已成功接收文件")
                                               : QStringLiteral("对方在移动端已成功接收文件"));
  const QString size = text::getUnitOfSize(quint64(sizeHigh) << 32 | sizeLow);
  ReceivedMessage notice(recvSid(), sendTime, isRead, save);
  // Nobody has written it, and the conversation keeps its last sender.
  auto* lastSender = chat->sender();
  notice.goTo(chat, nullptr);
  auto* message = notice.add(text + QStringLiteral("“") + fileName + QStringLiteral("”(") + size + ')');
  message->setStyle(kNoticeMessageFlag + '+' + kOfflineFileFeedbackFlag);
  if (notice.isLatest()) chat->setStyle(message->style());
  chat->setSender(lastSender);
  return chat;
}
