#include "store/records/messages/base_chat_recv_vo.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/singleton_object.h"
#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/receiving/received_message.h"
#include "store/records/messages/destination.h"
#include "transfer/file_places.h"
#include "transfer/file_translation.h"
#include "utilities/files.h"

#include <algorithm>

namespace {

constexpr qint16 kFromComputer = 7;  // SingleChatDetail.usbLink

void addFile(const AttachInfoVo& attachment, BaseChat* chat, SaveContext& save) {
  auto* file = attachment.persistentInContext(save);
  file->setChat(chat);
  BaseChatRecvVo::updateFileTypeWith(*file);
}

}  // namespace

BaseChat* BaseChatRecvVo::store(SaveContext& save) {
  const bool isOwn = ReceivedMessage::isOwn(senderId);
  const bool isDataLine = type == destination::kDataLine || (isOwn && type == destination::kToComputer);
  if (isOwn && !isDataLine) isRead = true;
  if (isOwn) {
    for (const AttachInfoVo& file : files) FileTranslation::keepClearOf(file.attachId);
  }
  const QList<ChatContext> parts = splitContext();
  if (parts.isEmpty()) return nullptr;

  ReceivedMessage message(recvSid, time, isRead, save);
  if (type == destination::kSingleChat || isDataLine) {
    if (isOwn && recverIds.isEmpty()) return nullptr;
    const bool isAutoReply = !style.isEmpty() && style[0] != 0;
    message.goToSingleChat(senderId, recverIds.value(0), isAutoReply);
    auto* partner = message.conversation()->partners().value(0);
    if (isAutoReply && message.isNews() && partner &&
        SingletonObject::getNoNoticeButtonSet().contains(partner->personId())) {
      message.clearReadElsewhere();
      return message.conversation();
    }
  } else if (type == destination::kGroupChat) {
    if (recverIds.size() < 2) return nullptr;
    if (!message.goToGroupChat(senderId, recverIds[0], recverIds[1], recverIds.mid(2))) return nullptr;
  } else if (type == destination::kPublicGroup) {
    if (recverIds.isEmpty() || !message.goToPublicGroup(senderId, recverIds[0], wasMissed)) return nullptr;
  } else {
    return nullptr;
  }

  auto* chat = message.conversation();
  const bool hasMentions = chat->kind() != kRecentSingleChat;
  for (qsizetype i = 0; i < parts.size(); ++i) {
    auto* part = message.add(parts[i].context);
    const bool isLast = i == parts.size() - 1;
    QString mark(QChar(char16_t('A' + i)));
    if (isLast && hasMentions) {
      part->setAtInfos(storedAtInfos(parts));
      if (message.isLatest()) chat->setAtInfos(part->atInfos());
      if (hasAtMe()) {
        mark += kAtMeFlag;
        chat->setStyle(mark);
      }
    }
    part->setStyle(mark);
    if (isDataLine) static_cast<SingleChatDetail*>(part)->setUsbLink(kFromComputer);

    for (const AttachInfoVo& file : files) {
      if (parts[i].fileId == 0 || file.attachId != parts[i].fileId) continue;
      addFile(file, part, save);
      if (isLast && message.isLatest()) addFile(file, chat, save);
    }
  }
  if (isDataLine) {
    if (auto* row = chat->recentChat()) row->setType(kRecentDataLine);
    // To the server that reads all before it, too. Of another client's files some may still be to come.
    if (type == destination::kDataLine) CommManager::readStateSet({chat});
  }
  message.clearReadElsewhere();
  return chat;
}

QList<ChatContext> BaseChatRecvVo::splitContext() const {
  QList<quint32> ids;
  for (const AttachInfoVo& file : files) ids.append(file.attachId);
  return ChatContext::splitReceived(context, ids, !atInfos.isEmpty());
}

bool BaseChatRecvVo::hasAtMe() const {
  const qint64 own = Accountx::currentAccount()->personId();
  return !isRead && std::ranges::any_of(atInfos, [own](const YWChatInfo& mention) {
    return mention.contactId == 0 || mention.contactId == own;
  });
}

void BaseChatRecvVo::updateFileTypeWith(FileTranslation& file) {
  const QString content = file.chat() ? file.chat()->content() : QString();
  const QString id = QString::number(file.fileId());
  if (content.contains("[\\INSPICID:" + id + ']')) {
    file.setType("png");
  } else if (content.contains("[\\INSAUDIOID:" + id + ']')) {
    file.setType("amr");
    file.setUnRead(true);  // until it has been played
  } else if (content.contains("[\\INSVIDEOID:" + id)) {
    file.setType("video");
    // The sender chose the name: it neither leads out of the folder nor takes the place of another file.
    file.setFilePath(file_places::forAttachment(
        file, Accountx::currentAccount()->filePathWithKFolder("video"), files::safeFileName(file.name())));
  }
}

QString BaseChatRecvVo::storedAtInfos(const QList<ChatContext>& parts) const {
  QList<AtInfo> mentions(atInfos.begin(), atInfos.end());
  QString rest = context;
  for (const ChatContext& part : parts) {
    const qsizetype place = part.fileId == 0 ? -1 : rest.indexOf(part.context);
    if (place < 0) continue;
    for (AtInfo& mention : mentions) {
      if (mention.location > place) --mention.location;
    }
    rest.remove(place, part.context.size());
  }
  return AtInfo::convertToInfoStringWithAtInfos(mentions);
}
