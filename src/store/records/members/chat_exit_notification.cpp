#include "store/records/members/chat_exit_notification.h"

#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "store/conversations/group_chat.h"
#include "store/receiving/member_notices.h"
#include "store/receiving/received_message.h"

BaseChat* ChatExitNotification::persistentInContext(SaveContext& save) {
  const bool isUser = ReceivedMessage::isOwn(mId);
  if (isUser || isRead) alertSound = false;
  const bool isStored = ReceivedMessage::isStored(recvSid(), save);
  auto* chat = isStored ? nullptr : member_notices::changedChat(mChatId, mStartId, save);
  if (chat && isUser) {
    chat->setExit(true);
    return chat;
  }
  auto* person = chat ? save.first<Person>({"personId = %lld", mId}) : nullptr;
  if (!person || !chat->partners().contains(person)) {
    alertSound = false;
    return nullptr;
  }
  chat->removePartners(person);
  ReceivedMessage notice(recvSid(), updateTime, isRead, save);
  member_notices::add(person->name() + localized("chatPersonExit"), chat, notice);
  return chat;
}
