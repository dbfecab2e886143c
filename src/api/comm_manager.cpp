#include "api/comm_manager.h"

#include "directory/person.h"
#include "platform/objects/object_context.h"
#include "protocol/codec/context_names.h"
#include "protocol/session/session_context.h"
#include "store/broad_cast.h"
#include "store/group_chat.h"
#include "store/oa_msg.h"
#include "store/public_group_chat.h"
#include "store/recent_chat.h"
#include "store/records/read_state_set.h"
#include "store/single_chat.h"
#include "store/single_chat_detail.h"
#include "store/sys_chat.h"
#include "store/validation_chat_detail.h"

namespace {

quint32 kindOf(const SingleChat& chat) {
  if (chat.recentChat() && chat.recentChat()->type() == 9) return 14;
  auto* message = chat.context().first<SingleChatDetail>({"recvSid = %lld", chat.recvSid()});
  return message && message->style() == "kNoticeMessageFlag+kOfflineFileFeedbackFlag" ? 26 : 1;
}

}  // namespace

void CommManager::readStateSet(const QList<StoredObject*>& objects) {
  auto record = std::make_shared<ReadStateSet>();
  for (auto* object : objects) {
    auto* row = dynamic_cast<RecentChat*>(object);
    auto* chat = row ? row->chat() : dynamic_cast<BaseChat*>(object);
    if (!chat || chat->recvSid() < 1) continue;
    auto add = [&](quint32 kind, qint64 personId = 0, qint64 chatId = 0) {
      record->addReadStateWithType(kind, quint32(personId), quint32(chatId), quint64(chat->recvSid()));
    };
    if (row) {
      if (row->type() == 8) add(12);
    } else if (auto* single = dynamic_cast<SingleChat*>(chat)) {
      if (!single->partners().isEmpty()) add(kindOf(*single), single->partners().first()->personId());
    } else if (auto* group = dynamic_cast<GroupChat*>(chat)) {
      add(2, group->creater() ? group->creater()->personId() : 0, group->chatId());
    } else if (auto* publicGroup = dynamic_cast<PublicGroupChat*>(chat)) {
      add(3, 0, publicGroup->chatId());
    } else if (dynamic_cast<BroadCast*>(chat)) {
      add(8);
    } else if (dynamic_cast<SysChat*>(chat)) {
      add(9);
    } else if (dynamic_cast<OAMsg*>(chat)) {
      add(10);
    } else if (auto* item = dynamic_cast<ValidationChatDetail*>(chat)) {
      add(item->validationType() != 0 ? 17 : 11);
    }
  }
  if (record->count == 0) return;
  record->setCmd(215);
  record->contextIdentifier = kWServerContext;
  SessionContext::contextWithIdentifier(kWServerContext).sendList().addObject(record);
}
