#include "store/receiving/un_recv_message_list.h"

#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/conversations/addressee.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/records/sync/message_kind.h"

namespace {

using Kinds = QList<quint32>;

// What counts as unread in a conversation. Calls have a row of their own.
const Kinds kOfSingleChat{message_kind::kSingleChat, message_kind::kFile, message_kind::kOwnFile,
                          message_kind::kOwnText, message_kind::kLocation};
const Kinds kOfGroupChat{message_kind::kGroupChat, message_kind::kFileToChat, message_kind::kChatAdd,
                         message_kind::kChatExit, message_kind::kLocationToChat};
const Kinds kOfPublicGroup{message_kind::kPublicGroup, message_kind::kFileToChat,
                           message_kind::kLocationToChat};

}  // namespace

bool UnRecvMessageList::waitsForGroup() const {
  const bool isOfGroup =
      type() == message_kind::kPublicGroup || (personId() == 0 && kOfPublicGroup.contains(type()));
  return isOfGroup && context().count<PublicGroupChat>({"chatId = %lld", chatId()}) == 0;
}

Predicate UnRecvMessageList::ofConversation(const BaseChat& chat) {
  const Addressee to = chat.addressee();
  if (to.type == destination::kSingleChat) {
    return {"type in %@ and personId=%lld", kOfSingleChat, to.personId};
  }
  if (to.type == destination::kGroupChat) {
    return {"type in %@ and personId=%lld and chatId=%lld", kOfGroupChat + Kinds{message_kind::kCallInChat},
            to.personId, to.chatId};
  }
  // Of a public group the creator isn't always told.
  auto* group = dynamic_cast<const PublicGroupChat*>(&chat);
  const qint64 creater = group && group->creater() ? group->creater()->personId() : 0;
  return {"type in %@ and personId in %@ and chatId=%lld", kOfPublicGroup + Kinds{message_kind::kCallInChat},
          QList<qint64>{0, creater}, to.chatId};
}

std::optional<Predicate> UnRecvMessageList::unReadPredicateWithChat(const BaseChat* chat,
                                                                    qint64 lastRecvSid) {
  using namespace message_kind;
  if (!chat) return {};
  const auto ofKinds = [](const Kinds& kinds) { return Predicate("type in %@ and read=NO", kinds); };
  const auto inConversation = [&](const Kinds& kinds) {
    const Addressee to = chat->addressee();
    return Predicate("type in %@ and personId=%lld and chatId=%lld and read=NO and recvSid < %lld", kinds,
                     to.personId, to.chatId, lastRecvSid);
  };
  switch (chat->kind()) {
    case kRecentBroadCast:
      return ofKinds({kBroadcast});
    case kRecentSysChat:
      return ofKinds({kSystemMessage});
    case kRecentValidation:
      return ofKinds({kFriendRequest});
    case kRecentSingleChat:
      return inConversation(kOfSingleChat);
    case kRecentGroupChat:
      return inConversation(kOfGroupChat);
    case kRecentPublicGroupChat:
      return inConversation(kOfPublicGroup);
    default:
      break;
  }
  int rowType = chat->recentChat() ? chat->recentChat()->type() : 0;
  if (rowType == kRecentCallRecord) return ofKinds({kCall, kCallInChat});
  if (rowType == kRecentOaMsg) return ofKinds({kOfficeMessage});
  return {};
}

int UnRecvMessageList::unReadNumWithChat(const BaseChat* chat) {
  auto unread = chat ? unReadPredicateWithChat(chat, chat->recvSid()) : std::nullopt;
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
