#include "store/receiving/deleted_messages.h"

#include "platform/objects/save_context.h"
#include "store/account/system_setting.h"
#include "store/conversations/base_chat.h"
#include "store/receiving/un_recv_message_list.h"

namespace {

constexpr int kNoKind = -1;

quint64 lastListed(SaveContext& save) {
  const auto* setting = save.first<SystemSetting>();
  return setting ? quint64(setting->lastRecvSid()) : 0;
}

}  // namespace

void DeletedMessages::remember(const QList<BaseChat*>& newestFirst, SaveContext& save) {
  const quint64 last = lastListed(save);
  bool isBeforeList = false;
  for (const BaseChat* message : newestFirst) {
    const auto recvSid = quint64(message->recvSid());
    if (recvSid != 0 && recvSid <= last) isBeforeList = true;
    // The user's own may be known by their send id alone.
    if (recvSid != 0 ? recvSid <= last : isBeforeList || message->sendSid() == 0) continue;
    auto* row = save.create<UnRecvMessageList>();
    row->setType(kNoKind);
    row->setRead(true);
    row->setRecvSid(recvSid);
    row->setSendSid(message->sendSid());
  }
}

DeletedMessages DeletedMessages::take(SaveContext& save) {
  const quint64 last = lastListed(save);
  DeletedMessages deleted;
  for (auto* row : save.find<UnRecvMessageList>({"type = %d", kNoKind})) {
    deleted.recvSids.insert(quint64(row->recvSid()));
    deleted.sendSids.insert(quint64(row->sendSid()));
    if (quint64(row->recvSid()) <= last) save.remove(row);
  }
  return deleted;
}
