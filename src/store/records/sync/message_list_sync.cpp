#include "store/records/sync/message_list_sync.h"

#include "platform/objects/save_context.h"
#include "store/account/system_setting.h"
#include "store/conversations/base_chat.h"
#include "store/receiving/deleted_messages.h"
#include "store/receiving/un_recv_message_list.h"
#include "store/receiving/unconfirmed_messages.h"

#include <QSet>

void MessageListSync::persistentInContext(SaveContext& save) const {
  save.removeAll(
      save.find<UnRecvMessageList>({"type > %d and recvSid < %lld", DeletedMessages::kNoKind, minRecvSid}));

  QSet<quint64> recvSids, sendSids;
  for (const MessageListSyncType& group : messageListSyncType) {
    for (const MessageChat& chat : group.chats) {
      for (const MessageSID& message : chat.sids) {
        recvSids.insert(message.recvSid);
        sendSids.insert(message.sendSid);
      }
    }
  }
  recvSids.remove(0);
  sendSids.remove(0);
  const DeletedMessages deleted = DeletedMessages::take(sendSids, save);
  QHash<quint64, UnRecvMessageList*> announced;
  for (auto* row : save.find<UnRecvMessageList>({"recvSid in %@", recvSids})) {
    announced.insert(row->recvSid(), row);
  }
  QSet<quint64> received = deleted.recvSids, sent = deleted.sendSids;
  for (const auto& pair : save.distinct<BaseChat>({"recvSid", "sendSid"},
                                                  {"recvSid in %@ or sendSid in %@", recvSids, sendSids})) {
    received.insert(quint64(pair[0].integer()));
    sent.insert(quint64(pair[1].integer()));
  }

  const unconfirmed_messages::Search own(save);
  auto* setting = save.first<SystemSetting>();
  const quint64 lastBefore = setting ? quint64(setting->lastRecvSid()) : 0;
  quint64 last = lastBefore;
  for (const MessageListSyncType& group : messageListSyncType) {
    // All of them, in their order: an old addition that comes later would bring back who has left since.
    const bool isOfMembers = group.type == message_kind::kChatAdd || group.type == message_kind::kChatExit;
    for (const MessageChat& chat : group.chats) {
      QList<MessageSID> messages = chat.sids;
      std::ranges::sort(messages, std::greater(), &MessageSID::recvSid);
      const bool mayHoldOwn = own.areIn(chat);
      int count = 0;
      for (const MessageSID& message : messages) {
        // A request that was held up asks again for what an earlier list has named. That is stored, announced
        // or deleted since.
        if (message.recvSid <= lastBefore) continue;
        // What the user's own devices have sent each other and read is done with, unless this one waits to
        // hear of it.
        if (message_kind::isBetweenOwnDevices(chat.type) && message.readState == 1 && !mayHoldOwn) continue;
        last = std::max(last, message.recvSid);
        if (received.contains(message.recvSid)) continue;
        if (message.sendSid != 0 && sent.contains(message.sendSid)) continue;
        auto*& row = announced[message.recvSid];
        if (!row) row = save.create<UnRecvMessageList>();
        row->setType(qint32(group.type));
        row->setChatId(chat.chatId);
        row->setPersonId(chat.personId != 0 ? chat.personId : chat.createrId);
        row->setRead(row->read() || message.readState != 0);
        row->setRecvSid(message.recvSid);
        row->setSendSid(message.sendSid);
        // The user's own messages count as read.
        row->setRecvWhenLogin(isOfMembers || count < UnRecvMessageList::kFetchedAtOnce ||
                              (mayHoldOwn && row->read()));
        ++count;
      }
    }
  }
  if (setting) setting->setLastRecvSid(qint64(last));
}
