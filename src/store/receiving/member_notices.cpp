#include "store/receiving/member_notices.h"

#include "api/requests/comm_manager.h"
#include "directory/custom_group.h"
#include "directory/person.h"
#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/receiving/received_message.h"

GroupChat* member_notices::changedChat(qint64 chatId, qint64 creatorId, SaveContext& save) {
  auto* chat = ReceivedMessage::groupChat(chatId, creatorId, save);
  auto* group = chat && chatId >= 1 ? save.first<CustomGroup>({"chatId = %lld", chatId}) : nullptr;
  if (group) CommManager::bindCustomGroup(quint32(group->sId()), 0);
  return chat;
}

void member_notices::setMembers(QList<qint64> ids, qint64 senderId, quint32 since1970, GroupChat* chat,
                                SaveContext& save) {
  constexpr double kSecondsToHear = 60;
  // Whoever was out when somebody came or went writes to the members of before until he has caught up. Had he
  // written since, he would have heard by `heardBefore`.
  const double heardBefore = since1970 - kSecondsFrom1970To2001 - kSecondsToHear;
  const double lastWritten =
      save.maximum<GroupChatDetail>(
              "logTime", {"groupChat = %@ and sender.personId = %lld and style != %@ and logTime <= %@", chat,
                          senderId, kNoticeMessageFlag, heardBefore})
          .real();
  const auto missed = save.find<GroupChatDetail>(
      {"groupChat = %@ and style = %@ and logTime > %@", chat, kNoticeMessageFlag, lastWritten});
  for (const auto* notice : missed) {
    if (notice->leaverId() != senderId) ids.removeAll(notice->leaverId());
  }
  if (!missed.isEmpty()) {
    for (const auto* member : chat->partners()) {
      if (!ids.contains(member->personId())) ids.append(member->personId());
    }
  }
  chat->setPartners(Person::findOrCreateWithIds({ids.begin(), ids.end()}, save));
}

QSet<qint64> member_notices::changedAfter(quint64 recvSid, const GroupChat* chat, SaveContext& save) {
  QSet<qint64> ids;
  for (const auto* notice : save.find<GroupChatDetail>(
           {"groupChat = %@ and recvSid > %lld and style = %@", chat, recvSid, kNoticeMessageFlag})) {
    ids.insert(notice->leaverId());
    for (const QString& id : notice->joinerIds().split(',')) ids.insert(id.toLongLong());
  }
  return ids;
}

QString member_notices::textOfAdded(const QList<Person*>& added) {
  constexpr int kMostNames = 20;
  QStringList names;
  for (auto* person : added.first(std::min<qsizetype>(added.size(), kMostNames)))
    names.append(person->name());
  QString text = names.join(',');
  if (added.size() > kMostNames) {
    text += "..." + localized("deng") + QString::number(added.size()) + localized("person");
  }
  return text + localized("chatPersonAdd");
}

void member_notices::nameJoiner(const Person& joiner, SaveContext& save) {
  const QString number = QString::number(joiner.personId());
  for (auto* chat : save.find<GroupChat>({"partners contains %@", &joiner})) {
    for (auto* line :
         save.find<GroupChatDetail>({"groupChat = %@ and joinerIds CONTAINS %@", chat, number})) {
      QList<Person*> joined;
      for (const QString& id : line->joinerIds().split(','))
        joined.append(Person::findOrCreateByPersonId(id.toLongLong(), save));
      const QString text = textOfAdded(joined);
      if (chat->content() == line->content()) chat->setContent(text);
      line->setContent(text);
    }
  }
}

BaseChat* member_notices::add(const QString& text, GroupChat* chat, ReceivedMessage& notice) {
  notice.goTo(chat, nullptr);
  BaseChat* line = notice.add(text);
  line->setStyle(kNoticeMessageFlag);
  return line;
}
