#include "transfer/records/send_off_line_file.h"

#include "platform/objects/save_context.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "transfer/file_translation.h"
#include "transfer/received_file.h"

namespace {

constexpr quint16 kFromOwnComputer = 224;

}  // namespace

BaseChat* SendOffLineFile::store(SaveContext& save) {
  const bool isDataLine = cmd() == kFromOwnComputer;
  const bool isOwn = ReceivedMessage::isOwn(mFrom);
  if (isOwn && !isDataLine) isRead = true;
  if (isOwn) FileTranslation::keepClearOf(mFileId);

  ReceivedMessage message(recvSid(), updateTime, isRead, save);
  message.goToSingleChat(mFrom, mTo);
  const ReceivedFile file{mFileId, qint64(quint64(mFileSizeHigh) << 32 | mFileSizeLow), mFileName};
  auto* chat = file.addTo(message, save);
  if (isDataLine) {
    static_cast<SingleChatDetail*>(chat)->setUsbLink(7);
    if (auto* row = message.conversation()->recentChat()) row->setType(kRecentDataLine);
  }
  message.clearIfRead();
  return message.conversation();
}
