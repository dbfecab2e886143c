#include "store/receiving/sent_message.h"

#include "directory/person.h"
#include "store/conversations/addressee.h"
#include "store/conversations/map_info.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/receiving/received_message.h"
#include "store/records/messages/base_chat_recv_old_vo.h"
#include "store/records/messages/base_chat_recv_vo.h"
#include "store/records/messages/destination.h"
#include "store/records/messages/location_send_vo.h"
#include "transfer/file_translation.h"
#include "transfer/records/send_off_line_file.h"
#include "transfer/records/send_off_line_file_group.h"

#include <QCryptographicHash>
#include <QtEndian>

#include <algorithm>

namespace {

quint64 digestOf(const QStringList& parts) {
  const QByteArray hash = QCryptographicHash::hash(parts.join(QChar(0)).toUtf8(), QCryptographicHash::Sha1);
  return qFromLittleEndian<quint64>(hash.constData());
}

quint64 digestOfText(const QString& content) { return digestOf({"text", content}); }

quint64 digestOfFile(qint64 fileId, quint64 size) {
  return digestOf({"file", QString::number(fileId), QString::number(size)});
}

quint64 digestOfPlace(double longitude, double latitude, const QString& location) {
  return digestOf({"place", QString::number(longitude, 'f', 6), QString::number(latitude, 'f', 6), location});
}

// The order of the receivers means nothing.
quint64 digestOfBroadcast(QStringList receivers, const QString& content) {
  receivers.sort();
  return digestOf({"broadcast", receivers.join(','), content});
}

quint64 digestOfContent(const BaseChat& message, bool isDataLine) {
  const FileTranslation* attached = message.fileTranslations().value(0);
  if (attached && (isDataLine || attached->isOfflineFile()))
    return digestOfFile(attached->fileId(), quint64(attached->size()));
  if (const MapInfo* map = message.mapInfo()) {
    return digestOfPlace(map->longitude(), map->latitude(), map->location());
  }
  if (message.kind() != kRecentBroadCast) return digestOfText(message.content());
  QStringList receivers;
  for (const Person* person : message.partners()) receivers << QString::number(person->personId());
  return digestOfBroadcast(receivers, message.content());
}

SentMessage sentTo(quint32 type, const QList<quint32>& ids, quint64 digest) {
  switch (type) {
    case destination::kSingleChat:
      return {ids.value(0), 0, digest};
    case destination::kGroupChat:
      return {ids.value(0), ids.value(1), digest};
    case destination::kPublicGroup:
      return {0, ids.value(0), digest};
    default:
      return {0, 0, digest};
  }
}

}  // namespace

SentMessage SentMessage::of(const BaseChat& message) {
  const auto* single = dynamic_cast<const SingleChatDetail*>(&message);
  const bool isDataLine = single && single->usbLink() != -1;
  const Addressee to = isDataLine ? Addressee() : message.addressee();
  return {to.personId, to.chatId, digestOfContent(message, isDataLine)};
}

std::optional<CopyOfSentMessage> CopyOfSentMessage::in(const StoredRecord& record) {
  const auto copy = [](quint32 senderId, const SentMessage& message, quint64 recvSid, quint32 time) {
    return ReceivedMessage::isOwn(senderId) ? std::optional(CopyOfSentMessage{message, recvSid, time})
                                            : std::nullopt;
  };
  if (const auto* chat = dynamic_cast<const BaseChatRecvVo*>(&record)) {
    return copy(chat->senderId, sentTo(chat->type, chat->recverIds, digestOfText(chat->context)),
                chat->recvSid, chat->time);
  }
  if (const auto* old = dynamic_cast<const BaseChatRecvOldVo*>(&record)) {
    // The receivers' ids stand in a line of their own before the text.
    const qsizetype endOfIds = old->context.indexOf('\n');
    const QStringList receivers = old->context.left(std::max<qsizetype>(endOfIds, 0)).split(',');
    return copy(old->senderId, {0, 0, digestOfBroadcast(receivers, old->context.mid(endOfIds + 1))},
                old->recvSid, old->time);
  }
  if (const auto* map = dynamic_cast<const LocationSendVo*>(&record)) {
    const quint64 digest = digestOfPlace(map->jingdu.toDouble(), map->weidu.toDouble(), map->remark);
    return copy(map->senderId, sentTo(map->type, map->flags, digest), map->recvSid, map->logTime);
  }
  if (const auto* single = dynamic_cast<const SendOffLineFile*>(&record)) {
    const quint64 size = quint64(single->mFileSizeHigh) << 32 | single->mFileSizeLow;
    const bool isDataLine = single->mFrom == single->mTo;
    return copy(single->mFrom, {isDataLine ? 0 : single->mTo, 0, digestOfFile(single->mFileId, size)},
                single->recvSid(), single->updateTime);
  }
  if (const auto* group = dynamic_cast<const SendOffLineFileGroup*>(&record)) {
    const quint64 size = quint64(group->fileSizeHigh) << 32 | group->fileSizeLow;
    return copy(group->senderId, {group->createrId, group->chatId, digestOfFile(group->fileId, size)},
                group->mRecvSid, group->updateTime);
  }
  return std::nullopt;
}
