#include "store/records/members/chat_add_vo.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/base/clock.h"
#include "platform/objects/save_context.h"
#include "store/conversations/group_chat_detail.h"
#include "store/receiving/member_notices.h"
#include "store/receiving/received_message.h"

// Nobody has told the user who came and went while he was out. Those whom he doesn't know of would miss what
// he writes, and drop out of the chat for everybody who gets it.
void ChatAddVo::setMembers(GroupChat& chat, SaveContext& save) const {
  if (partnerIds.isEmpty()) return;
  QList<quint32> ids;
  for (const quint32 id : partnerIds + addIds) {
    if (!ReceivedMessage::isOwn(id) && !ids.contains(id)) ids.append(id);
  }
  chat.setPartners(Person::findOrCreateWithIds(ids, save));
}

BaseChat* ChatAddVo::store(SaveContext& save) {
  auto* chat = member_notices::changedChat(chatId, creatId, save);
  if (!chat) {
    alertSound = false;
    return nullptr;
  }

  const QSet<qint64> changedSince = member_notices::changedAfter(recvSid, chat, save);
  QList<Person*> added;
  QStringList joinerIds;
  bool isUserAdded = false;
  for (const quint32 id : addIds) {
    if (ReceivedMessage::isOwn(id)) {
      isUserAdded = true;
    } else if (auto* person = ReceivedMessage::personWithId(id, save); !added.contains(person)) {
      added.append(person);
      joinerIds.append(QString::number(id));
      if (!changedSince.contains(id)) chat->addPartners(person);
    }
  }
  if (isUserAdded) {
    // As old as the news of having left, it comes again with the next synchronisation.
    const double addedAt = time - kSecondsFrom1970To2001;
    if (addedAt >= chat->membershipTime()) {
      if (chat->exit()) setMembers(*chat, save);
      chat->setMembership(true, addedAt);
    }
    alertSound = false;
  }
  if (isUserAdded || added.isEmpty()) return chat;

  if (isRead) alertSound = false;
  ReceivedMessage notice(recvSid, time, isRead, save);
  auto* line = member_notices::add(member_notices::textOfAdded(added), chat, notice);
  static_cast<GroupChatDetail*>(line)->setJoinerIds(joinerIds.join(','));
  return chat;
}
