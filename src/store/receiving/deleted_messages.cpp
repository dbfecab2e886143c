#include "store/receiving/deleted_messages.h"

#include "platform/objects/database.h"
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

// The user's own are taken from the time of the newest listed message on, less an hour for the clocks. The
// new rows get keys that were never given out.
bool DeletedMessages::remember(Database& database, const QByteArray& condition,
                               const std::vector<StoredValue>& arguments) {
  const QByteArray last = "IFNULL((SELECT MAX(ZLASTRECVSID) FROM ZSYSTEMSETTING), 0)";
  const QByteArray listedAt =
      "IFNULL((SELECT MIN(ZLOGTIME) FROM ZBASECHAT WHERE ZRECVSID = "
      "(SELECT MAX(ZRECVSID) FROM ZBASECHAT WHERE ZRECVSID BETWEEN 1 AND " +
      last + ")), 0)";
  const QByteArray isUnlisted = "(ZRECVSID > " + last +
                                " OR IFNULL(ZRECVSID, 0) = 0 AND ZSENDSID != 0 AND ZLOGTIME >= " + listedAt +
                                " - 3600)";
  return database.run(
             "INSERT INTO ZUNRECVMESSAGELIST (Z_PK, Z_ENT, ZTYPE, ZREAD, ZRECVSID, ZSENDSID) "
             "SELECT IFNULL(kind.Z_MAX, 0) + ROW_NUMBER() OVER (), kind.Z_ENT, " +
                 QByteArray::number(kNoKind) +
                 ", 1, IFNULL(ZRECVSID, 0), IFNULL(ZSENDSID, 0) FROM Z_PRIMARYKEY kind, "
                 "(SELECT ZRECVSID, ZSENDSID FROM ZBASECHAT WHERE " +
                 isUnlisted + " AND " + condition + ") WHERE kind.Z_NAME = 'UnRecvMessageList'",
             arguments) &&
         database.run(
             "UPDATE Z_PRIMARYKEY SET Z_MAX = IFNULL(Z_MAX, 0) + changes() WHERE Z_NAME = "
             "'UnRecvMessageList'");
}

bool DeletedMessages::dropAnnounced(Database& database) {
  return database.run("DELETE FROM ZUNRECVMESSAGELIST WHERE ZTYPE IS NOT ?", {kNoKind});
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
