#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/sync/message_kind.h"

class SaveContext;

// One message: the id that its sender was told, the id that its receiver knows it by.
struct MessageSID {
  quint64 sendSid = 0;
  quint64 recvSid = 0;
  quint32 readState = 0;

  void fields(auto& f) { f(sendSid, recvSid, readState); }
};

// A conversation of the kind `type`, named by the ids that such a conversation has.
struct MessageChat {
  quint32 personId = 0;
  quint32 createrId = 0;
  quint32 chatId = 0;
  quint32 count = 0;
  QList<MessageSID> sids;
  quint64 type = 0;  // not on the wire

  void fields(auto& f) {
    using namespace message_kind;
    const bool isOfChat =
        isOneOf({kGroupChat, kFileToChat, kChatAdd, kChatExit, kCallInChat, kLocationToChat});
    if (isOneOf({kSingleChat, kFile, kCall, 21, kLocation, kReceiptReminder, kFileFeedback})) f(personId);
    if (isOfChat) f(createrId);
    if (isOfChat || type == kPublicGroup) f(chatId);
    if (holdsOneMessage()) {
      count = 1;
      f(counted(sids, count));
    } else {
      f(count, wholeEntries(sids, count));
    }
  }
  // Such messages are conversations of their own; each has its own entry.
  bool holdsOneMessage() const {
    using namespace message_kind;
    return isOneOf(
        {kBroadcast, kSystemMessage, kOfficeMessage, kFriendRequest, kGroupRequest, kOwnFile, kOwnText});
  }

 private:
  bool isOneOf(std::initializer_list<quint64> kinds) const {
    return std::ranges::find(kinds, type) != kinds.end();
  }
};

struct MessageListSyncType {
  quint32 type = 0;
  quint32 chatCount = 0;
  QList<MessageChat> chats;

  void fields(auto& f) {
    f(type, chatCount);
    MessageChat chat;
    chat.type = type;
    f(wholeEntries(chats, chatCount, chat));
  }
};

// The ids that a MessageSyncRequest asked for, by kind and conversation. Ids below `minRecvSid` are no longer
// there. Of a list that was cut off the whole entries count.
class MessageListSync : public BaseVo<MessageListSync> {
 public:
  quint64 minRecvSid = 0;
  quint32 count = 0;
  QList<MessageListSyncType> messageListSyncType;

  void fields(auto& f) { f(minRecvSid, count, wholeEntries(messageListSyncType, count)); }

  // Notes inside the caller's save which messages the store lacks, and marks those that are to be fetched
  // now: the newest of each conversation.
  void persistentInContext(SaveContext& save) const;
};

inline const Received<MessageListSync> receivedMessageListSync{212};
