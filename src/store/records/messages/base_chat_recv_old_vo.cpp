#include "store/records/messages/base_chat_recv_old_vo.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/base/clock.h"
#include "platform/objects/save_context.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/message_time.h"
#include "store/conversations/recent_chat.h"
#include "store/history/conversation_messages.h"
#include "store/items/broad_cast.h"
#include "store/items/sys_chat.h"
#include "store/receiving/received_message.h"

namespace {

enum OldType { kBroadcast = 3, kSystemMessage = 4 };

}  // namespace

BaseChat* BaseChatRecvOldVo::store(SaveContext& save) {
  BaseChat* item = type == kSystemMessage ? storeSystemMessage(save)
                   : type == kBroadcast   ? storeBroadcast(save)
                                          : nullptr;
  if (!item) return nullptr;
  item->setRecvSid(qint64(recvSid));
  item->setUnReadNum(isRead ? 0 : 1);
  RecentChat::updateOrCreateWithChat(item, save);
  return item;
}

BaseChat* BaseChatRecvOldVo::storeSystemMessage(SaveContext& save) const {
  // Other versions, and messages for other kinds of client, are not for us.
  if (!style || (style->version != 0 && style->version != 19)) return nullptr;
  if (recverIds.size() < 2 || (recverIds[1] != 0 && recverIds[1] != 2)) return nullptr;
  // 0 and 1 mean that it never expires.
  if (style->expireTime >= 2 && Clock::shared().since1970() > style->expireTime) return nullptr;

  auto* message = save.create<SysChat>();
  message->setLogTime(time - kSecondsFrom1970To2001);
  message->setSubject(style->name);
  message->setHtmlContent(context);
  if (files.isEmpty()) {
    message->setContent("");
  } else if (files[0].attachLen != 0) {
    message->setContent(files[0].attach);
  }
  message->setState(kChatStateRecv | kChatStateSucc);
  return message;
}

BaseChat* BaseChatRecvOldVo::storeBroadcast(SaveContext& save) {
  // The sender has put the receivers' ids in a line of their own before the text.
  const qsizetype endOfIds = context.indexOf('\n');
  if (endOfIds < 0) return nullptr;
  const auto own = quint32(Accountx::currentAccount()->personId());
  if (senderId == own) isRead = true;

  QList<quint32> others = recverIds;
  const bool isForUser = others.removeAll(own) > 0;
  if (others.isEmpty() && !isForUser) return nullptr;

  auto* message = save.create<BroadCast>();
  message->setLogTime(message_time::inSecond(time, qint64(recvSid), 0, {BroadCast::entityOfClass, {}}, save));
  message->setSender(ReceivedMessage::personWithId(senderId, save));
  message->setPartners(Person::findOrCreateWithIds(others, save));
  message->setContent(context.mid(endOfIds + 1));
  message->setState(kChatStateRecv | kChatStateSucc);
  return message;
}
