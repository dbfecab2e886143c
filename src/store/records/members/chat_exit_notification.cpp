#include "store/records/members/chat_exit_notification.h"

#include "directory/person.h"
#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/receiving/member_notices.h"
#include "store/receiving/received_message.h"

namespace {

// Who has left a chat gets nothing from it any more.
bool hasComeLater(const GroupChat& chat, double leftAt, SaveContext& save) {
  return save.count<GroupChatDetail>({"groupChat = %@ and recvSid > 0 and logTime > %@", &chat,
                                      leftAt + ReceivedMessage::kLeavingSeconds}) > 0;
}

}  // namespace

BaseChat* ChatExitNotification::store(SaveContext& save) {
  const bool isUser = ReceivedMessage::isOwn(mId);
  if (isUser || isRead) alertSound = false;
  auto* chat = member_notices::changedChat(mChatId, mStartId, save);
  if (isUser) {
    // It comes again with the next synchronisation, and the user may be back since.
    const double leftAt = updateTime - kSecondsFrom1970To2001;
    if (!chat || leftAt <= chat->membershipTime() || hasComeLater(*chat, leftAt, save)) return nullptr;
    const bool isNews = !chat->exit();
    chat->setMembership(false, leftAt);
    return isNews ? chat : nullptr;
  }
  auto* person = chat ? save.first<Person>({"personId = %lld", mId}) : nullptr;
  if (!person || !chat->partners().contains(person)) {
    alertSound = false;
    return nullptr;
  }
  if (!member_notices::changedAfter(recvSid(), chat, save).contains(mId)) chat->removePartners(person);
  ReceivedMessage notice(recvSid(), updateTime, isRead, save);
  auto* line = member_notices::add(person->name() + localized("chatPersonExit"), chat, notice);
  static_cast<GroupChatDetail*>(line)->setLeaverId(mId);
  return chat;
}
