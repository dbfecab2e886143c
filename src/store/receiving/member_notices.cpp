#include "store/receiving/member_notices.h"

#include "api/requests/comm_manager.h"
#include "directory/custom_group.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "store/conversations/group_chat.h"
#include "store/receiving/received_message.h"

GroupChat* member_notices::changedChat(qint64 chatId, qint64 creatorId, SaveContext& save) {
  auto* chat = ReceivedMessage::groupChat(chatId, creatorId, save);
  auto* group = chat && chatId >= 1 ? save.first<CustomGroup>({"chatId = %lld", chatId}) : nullptr;
  if (group) CommManager::bindCustomGroup(quint32(group->sId()), 0);
  return chat;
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

void member_notices::add(const QString& text, GroupChat* chat, ReceivedMessage& notice) {
  notice.goTo(chat, nullptr);
  notice.add(text)->setStyle(kNoticeMessageFlag);
}
