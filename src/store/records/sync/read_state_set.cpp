#include "store/records/sync/read_state_set.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "store/account/system_setting.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/public_group_chat_detail.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/items/broad_cast.h"
#include "store/items/oa_msg.h"
#include "store/items/sys_chat.h"
#include "store/items/validation_chat_detail.h"
#include "store/receiving/un_recv_message_list.h"
#include "store/records/sync/read_state_sync.h"

namespace {

void setUnread(BaseChat* chat, int count) {
  chat->setUnReadNum(count);
  if (chat->recentChat()) chat->recentChat()->setUnReadNum(count);
}

// Of what is stored, the messages behind the one that was read stay unread; what was only announced is read
// up to that one, which may be among it.
template <class Message>
void readUpTo(BaseChat* chat, const char* newerFromOthers, quint64 recvSid, SaveContext& save) {
  auto* own = Accountx::currentAccount()->personIn(save);
  // What was read here stays read, though the other device hasn't come as far.
  const int before = int(chat->unReadNum());
  const int count = std::min(before, save.count<Message>({newerFromOthers, chat, recvSid, own}));
  setUnread(chat, count);
  if (chat->kind() != kRecentSingleChat) {
    // After a login the server repeats what was read here, where a mention may still be out of view.
    if (count < before)
      count == 0 ? chat->clearSelfAndDetailsAtMeTagInContext(save) : chat->clearAtMeTagsUpTo(recvSid, save);
    if (count == 0) chat->setStyle({});
  }
  UnRecvMessageList::clearUnReadNumWithChat(chat, qint64(recvSid) + 1, save);
}

template <class Item>
void readItems(const QList<quint64>& recvSids, SaveContext& save) {
  for (auto* item : save.find<Item>({"recvSid in %@ and unReadNum > 0", recvSids})) setUnread(item, 0);
}

void readCalls(const QList<quint64>& recvSids, bool isUpTo, SaveContext& save) {
  if (recvSids.isEmpty()) return;
  if (isUpTo) {
    for (auto* call :
         save.find<SingleChatDetail>({"recvSid <= %lld and type >= 0 and unReadNum > 0", recvSids.first()})) {
      setUnread(call, 0);
    }
  } else {
    readItems<BaseChat>(recvSids, save);
  }
  if (auto* row = save.first<RecentChat>({"level = %d and type = %d", 0, kRecentCallRecord})) {
    const int unread = save.count<RecentChat>({"type = %d and chat.unReadNum > 0", kRecentCallRecord});
    row->setUnReadNum(std::min(int(row->unReadNum()), unread));
  }
}

}  // namespace

void ReadStateSet::persistentInContext(SaveContext& save) const {
  using namespace message_kind;
  // A chat with one person has two marks, one for its texts and one for receipts of files. The later counts.
  QHash<quint32, quint64> marks;
  for (const ReadState& group : readStates) {
    QList<quint64> recvSids;
    for (const ChatReadState& read : group.chatReadStates) {
      recvSids.append(read.recvSid);
      if (group.type == kSingleChat || group.type == kFileFeedback) {
        quint64& mark = marks[read.personId];
        mark = std::max(mark, read.recvSid);
        auto* chat = save.first<SingleChat>(
            {"subquery(partners, $person, $person.personId = %u).@count = 1", read.personId});
        if (chat) {
          readUpTo<SingleChatDetail>(chat, "singleChat = %@ and recvSid > %lld and sender != %@ and type < 0",
                                     mark, save);
        }
      } else if (group.type == kGroupChat) {
        auto* chat =
            save.first<GroupChat>({"chatId = %u and creater.personId = %u", read.chatId, read.personId});
        if (chat) {
          readUpTo<GroupChatDetail>(chat, "groupChat=%@ and recvSid > %lld and sender != %@", read.recvSid,
                                    save);
        }
      } else if (group.type == kPublicGroup) {
        if (auto* chat = save.first<PublicGroupChat>({"chatId = %u", read.chatId})) {
          readUpTo<PublicGroupChatDetail>(chat, "chat=%@ and recvSid > %lld and sender != %@", read.recvSid,
                                          save);
        }
      }
    }
    switch (group.type) {
      case kBroadcast:
        readItems<BroadCast>(recvSids, save);
        break;
      case kSystemMessage:
        readItems<SysChat>(recvSids, save);
        break;
      case kOfficeMessage:
        readItems<OAMsg>(recvSids, save);
        break;
      case kFriendRequest:
      case kGroupRequest:
        readItems<ValidationChatDetail>(recvSids, save);
        break;
      case kCall:
      case kCallInChat:
        readCalls(recvSids, isCallMaxId, save);
        break;
      default:
        break;
    }
  }
}

void ReadStateSync::persistentInContext(SaveContext& save) const {
  auto* setting = save.first<SystemSetting>();
  if (setting && setting->readStateSyncTime() < time) setting->setReadStateSyncTime(time);
  ReadStateSet::persistentInContext(save);
}
