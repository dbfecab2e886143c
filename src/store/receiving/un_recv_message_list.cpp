#include "store/receiving/un_recv_message_list.h"

#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/conversations/addressee.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"

Predicate UnRecvMessageList::ofConversation(const BaseChat& chat) {
  using Kinds = QList<int>;
  const Addressee to = chat.addressee();
  if (to.type == destination::kSingleChat) {
    return {"type in %@ and personId=%lld", Kinds{1, 4, 14, 18}, to.personId};
  }
  if (to.type == destination::kGroupChat) {
    return {"type in %@ and personId=%lld and chatId=%lld", Kinds{2, 5, 6, 7, 13}, to.personId, to.chatId};
  }
  // Of a public group the creator isn't always told.
  auto* group = dynamic_cast<const PublicGroupChat*>(&chat);
  const qint64 creater = group && group->creater() ? group->creater()->personId() : 0;
  return {"type in %@ and personId in %@ and chatId=%lld", Kinds{3, 5, 13}, QList<qint64>{0, creater},
          to.chatId};
}

std::optional<Predicate> UnRecvMessageList::unReadPredicateWithChat(const BaseChat* chat,
                                                                    qint64 lastRecvSid) {
  using Kinds = QList<int>;
  if (!chat) return {};
  const auto inConversation = [&](const Kinds& kinds) {
    const Addressee to = chat->addressee();
    return Predicate("type in %@ and personId=%lld and chatId=%lld and read=NO and recvSid < %lld", kinds,
                     to.personId, to.chatId, lastRecvSid);
  };
  switch (chat->kind()) {
    case kRecentBroadCast:
      return Predicate("type=8 and read=NO");
    case kRecentSysChat:
      return Predicate("type=9 and read=NO");
    case kRecentValidation:
      return Predicate("type=11 and read=NO");
    case kRecentSingleChat:
      return inConversation({1, 4, 14, 18});
    case kRecentGroupChat:
      return inConversation({2, 5, 6, 7});
    case kRecentPublicGroupChat:
      return inConversation({3, 5});
    default:
      break;
  }
  int rowType = chat->recentChat() ? chat->recentChat()->type() : 0;
  if (rowType == kRecentCallRecord) return Predicate("type in %@ and read=NO", Kinds{12, 13});
  if (rowType == kRecentOaMsg) return Predicate("type=10 and read=NO");
  return {};
}

int UnRecvMessageList::unReadNumWithChat(const BaseChat* chat) {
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
