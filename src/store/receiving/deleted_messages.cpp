#include "store/receiving/deleted_messages.h"

#include "platform/objects/save_context.h"
#include "store/account/system_setting.h"
#include "store/conversations/base_chat.h"
#include "store/history/conversation_messages.h"
#include "store/receiving/sent_message.h"
#include "store/receiving/un_recv_message_list.h"
#include "store/receiving/unconfirmed_messages.h"

#include <algorithm>

namespace {

quint64 lastListed(SaveContext& save) {
  const auto* setting = save.first<SystemSetting>();
  return setting ? quint64(setting->lastRecvSid()) : 0;
}

void rememberIds(quint64 recvSid, quint64 sendSid, SaveContext& save) {
  auto* row = save.create<UnRecvMessageList>();
  row->setType(DeletedMessages::kNoKind);
  row->setRead(true);
  row->setRecvSid(recvSid);
  row->setSendSid(sendSid);
}

void rememberContent(const SentMessage& message, SaveContext& save) {
  auto* row = save.create<UnRecvMessageList>();
  row->setType(DeletedMessages::kWithoutId);
  row->setRead(true);
  row->setPersonId(message.personId);
  row->setChatId(message.chatId);
  row->setSendSid(message.digest);
}

}  // namespace

void DeletedMessages::remember(const QList<BaseChat*>& newestFirst, SaveContext& save) {
  const quint64 last = lastListed(save);
  bool isBeforeList = false;
  for (const BaseChat* message : newestFirst) {
    if (unconfirmed_messages::isOne(*message)) {
      rememberContent(SentMessage::of(*message), save);
      continue;
    }
    const auto recvSid = quint64(message->recvSid());
    if (recvSid != 0 && recvSid <= last) isBeforeList = true;
    // The user's own may be known by their send id alone.
    if (recvSid != 0 ? recvSid <= last : isBeforeList || message->sendSid() == 0) continue;
    rememberIds(recvSid, quint64(message->sendSid()), save);
  }
}

// A year of history is deleted at once: only what is newer than the last list is made into objects.
void DeletedMessages::remember(const ConversationMessages& messages, SaveContext& save) {
  const quint64 last = lastListed(save);
  const auto listed = messages.where({"recvSid > 0 and recvSid <= %lld", last}).newest(save, 1);
  const Predicate isNewer =
      listed.isEmpty() ? Predicate()
                       : Predicate("recvSid > %lld or logTime > %@", last, listed.first()->logTime());
  remember(messages.where(isNewer).newest(save, 0), save);
}

void DeletedMessages::rememberSent(const SentMessage& message, quint64 sendSid, bool mayHaveArrived,
                                   SaveContext& save) {
  for (auto* row : save.find<UnRecvMessageList>({"type <= %d", kWithoutId})) {
    if (SentMessage{row->personId(), row->chatId(), row->sendSid()} != message) continue;
    save.remove(row);
    break;
  }
  if (sendSid != 0) {
    rememberIds(0, sendSid, save);
  } else if (mayHaveArrived) {
    rememberContent(message, save);
  }
}

void DeletedMessages::rememberReceived(quint64 recvSid, SaveContext& save) { rememberIds(recvSid, 0, save); }

void DeletedMessages::rememberAnnounced(const Predicate& announced, SaveContext& save) {
  for (auto* row : save.find<UnRecvMessageList>(announced)) {
    row->setType(kNoKind);
    row->setRead(true);
    row->setRecvWhenLogin(false);
  }
}

// The user's own are taken from the time of the newest listed message on, less an hour for the clocks.
void DeletedMessages::remember(ClosedStore& store, const ClosedStore::Rows& messages) {
  constexpr double kClocks = 3600;
  const qint64 last = store.maximum<SystemSetting>("lastRecvSid").integer();
  const StoredValue listed = store.maximum<BaseChat>("recvSid", {"recvSid >= 1 and recvSid <= %@", last});
  const double listedAt = store.minimum<BaseChat>("logTime", {"recvSid = %@", listed}).real();
  const Predicate isUnlisted("recvSid > %@ or (recvSid = 0 and sendSid != 0 and logTime >= %@)", last,
                             listedAt - kClocks);
  store.copy<UnRecvMessageList>({messages.entities, messages.condition && isUnlisted}, {"recvSid", "sendSid"},
                                {{"type", kNoKind}, {"read", true}});
}

void DeletedMessages::dropAnnounced(ClosedStore& store, const Predicate& which) {
  store.remove(
      store.rows<UnRecvMessageList>(Predicate("type > %d and recvWhenLogin = NO", kNoKind) && which));
}

DeletedMessages DeletedMessages::all(SaveContext& save) {
  DeletedMessages deleted;
  for (auto* row : save.find<UnRecvMessageList>({"type = %d", kNoKind})) {
    deleted.recvSids.insert(quint64(row->recvSid()));
    deleted.sendSids.insert(quint64(row->sendSid()));
  }
  return deleted;
}

DeletedMessages DeletedMessages::take(const QSet<quint64>& sendSids, SaveContext& save) {
  const DeletedMessages deleted = all(save);
  const quint64 newestSent = sendSids.isEmpty() ? 0 : *std::ranges::max_element(sendSids);
  save.removeAll(save.find<UnRecvMessageList>(
      {"type = %d and ((recvSid > 0 and recvSid <= %lld) or (recvSid = 0 and sendSid <= %lld))", kNoKind,
       lastListed(save), newestSent}));
  return deleted;
}
