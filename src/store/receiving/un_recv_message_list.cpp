#include "store/receiving/un_recv_message_list.h"

#include "directory/person.h"
#include "store/account/account_store.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/items/broad_cast.h"
#include "store/items/mail_chat.h"
#include "store/items/service_chat.h"
#include "store/items/sys_chat.h"
#include "store/items/validation_chat_detail.h"

Predicate UnRecvMessageList::ofConversation(const BaseChat& chat) {
  using Kinds = QList<int>;
  if (dynamic_cast<const SingleChat*>(&chat)) {
    const Person* partner = chat.partners().value(0);
    return {"type in %@ and personId=%lld", Kinds{1, 4, 14, 18}, partner ? partner->personId() : 0};
  }
  if (auto* group = dynamic_cast<const GroupChat*>(&chat)) {
    return {"type in %@ and personId=%lld and chatId=%lld", Kinds{2, 5, 6, 7, 13},
            group->creater() ? group->creater()->personId() : 0, group->chatId()};
  }
  // Of a public group the creator isn't always told.
  auto* group = dynamic_cast<const PublicGroupChat*>(&chat);
  const qint64 creater = group && group->creater() ? group->creater()->personId() : 0;
  return {"type in %@ and personId in %@ and chatId=%lld", Kinds{3, 5, 13}, QList<qint64>{0, creater},
          group ? group->chatId() : 0};
}

std::optional<Predicate> UnRecvMessageList::unReadPredicateWithChat(const BaseChat* chat,
                                                                    qint64 lastRecvSid) {
  using Kinds = QList<int>;
  if (!chat) return {};
  if (dynamic_cast<const BroadCast*>(chat)) return Predicate("type=8 and read=NO");
  if (dynamic_cast<const SysChat*>(chat)) return Predicate("type=9 and read=NO");
  if (dynamic_cast<const ValidationChatDetail*>(chat)) return Predicate("type=11 and read=NO");
  if (auto* single = dynamic_cast<const SingleChat*>(chat)) {
    auto* partner = single->partners().value(0);
    return Predicate("type in %@ and personId=%lld and read=NO and recvSid < %lld", Kinds{1, 4, 14, 18},
                     partner ? partner->personId() : 0, lastRecvSid);
  }
  if (auto* group = dynamic_cast<const GroupChat*>(chat)) {
    return Predicate("type in %@ and personId=%lld and chatId=%lld and read=NO and recvSid < %lld",
                     Kinds{2, 5, 6, 7}, group->creater() ? group->creater()->personId() : 0, group->chatId(),
                     lastRecvSid);
  }
  if (auto* group = dynamic_cast<const PublicGroupChat*>(chat)) {
    return Predicate("type in %@ and personId=0 and chatId=%lld and read=NO and recvSid < %lld", Kinds{3, 5},
                     group->chatId(), lastRecvSid);
  }
  int rowType = chat->recentChat() ? chat->recentChat()->type() : 0;
  if (rowType == kRecentCallRecord) return Predicate("type in %@ and read=NO", Kinds{12, 13});
  if (rowType == kRecentOaMsg) return Predicate("type=10 and read=NO");
  return {};
}

int UnRecvMessageList::unReadNumWithChat(const BaseChat* chat) {
  if (!chat || dynamic_cast<const MailChat*>(chat) || dynamic_cast<const ServiceChat*>(chat)) return 0;
  auto unread = unReadPredicateWithChat(chat, chat->recvSid());
  return unread ? chat->context().count<UnRecvMessageList>(*unread) : 0;
}

void UnRecvMessageList::clearUnReadNumWithChat(const BaseChat* chat, qint64 lastRecvSid, SaveContext& save) {
  auto unread = unReadPredicateWithChat(chat, lastRecvSid);
  if (!unread) return;
  for (auto* message : save.find<UnRecvMessageList>(*unread)) message->setRead(true);
}

void UnRecvMessageList::clearUnReadNumWithChat(const BaseChat* chat, qint64 lastRecvSid) {
  accountStore().saveLater([id = chat->objectID(), lastRecvSid](SaveContext& save) {
    clearUnReadNumWithChat(save.object<BaseChat>(id), lastRecvSid, save);
  });
}
