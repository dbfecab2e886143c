#include "store/receiving/unconfirmed_messages.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/records/message_none_sid.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/message_time.h"
#include "store/receiving/catching_up.h"
#include "store/receiving/deleted_messages.h"
#include "store/receiving/received_message.h"
#include "store/receiving/un_recv_message_list.h"
#include "store/records/sync/message_list_sync.h"
#include "transfer/file_translation.h"

namespace {

// The style of one for whose acknowledgement nobody waits; the second since the server has told what it has.
const QString kUnconfirmed = "Unconfirmed", kListed = "UnconfirmedListed";
// That of one that has failed since the server hadn't got it by then. It may still be on its way there.
const QString kGivenUp = "GivenUp";
constexpr double kLongestWay = 60;  // in seconds, from being written

bool isWaitedFor(const BaseChat& message) {
  return message.style() != kUnconfirmed && message.style() != kListed;
}

// What the server knows has an id: the others are few, and found without reading all messages.
QList<BaseChat*> unconfirmed(ObjectContext& rows) {
  auto messages = rows.find<BaseChat>({"sendSid = 0 and recvSid = 0 and ((state & %d) > 0 or style in %@)",
                                       kChatStateNO, QStringList{kUnconfirmed, kListed}},
                                      "logTime");
  // A conversation keeps the state in which its latest message was written.
  messages.removeIf([](const BaseChat* message) { return message->isConversation(); });
  return messages;
}

QList<UnRecvMessageList*> deletedWithoutId(SaveContext& save) {
  return save.find<UnRecvMessageList>({"type <= %d", DeletedMessages::kWithoutId});
}

void showAsFailed(bool isFailed, SaveContext& save) {
  for (BaseChat* message : unconfirmed(save)) {
    if (isWaitedFor(*message) || !(message->state() & kChatStateNO)) continue;
    if (!message->fileTranslations().isEmpty()) continue;
    message->setState(isFailed ? message->state() | kChatStateFail : message->state() & ~kChatStateFail);
  }
}

void settle(BaseChat& message, const MessageNoneSid& acknowledgement, SaveContext& save) {
  // The receivers hear of a file when it is up, whatever could be saved of its way there.
  const FileTranslation* file = message.fileTranslations().value(0);
  if (file && file->isOfflineFile()) message.setState(message.state() | kChatStateFileTransmited);
  message.sendSuccWithMessageNone(acknowledgement, save);
  // Some servers keep the id to themselves until the next list.
  const bool hasId = message.sendSid() != 0 || message.recvSid() != 0;
  message.setStyle(hasId ? QString() : kUnconfirmed);
}

// Takes back what confirm() did: the copy was that of another message.
quint64 release(BaseChat& message, SaveContext& save) {
  const auto recvSid = quint64(message.recvSid()), sendSid = quint64(message.sendSid());
  message.setRecvSid(0);
  message.setSendSid(0);
  if (DeletedMessages::all(save).recvSids.contains(recvSid)) return 0;
  auto* announced = save.create<UnRecvMessageList>();
  announced->setRecvSid(recvSid);
  announced->setSendSid(sendSid);
  announced->setRead(true);
  announced->setRecvWhenLogin(true);
  return recvSid;
}

}  // namespace

void unconfirmed_messages::storeDidOpen() {
  catching_up::saveLater([](SaveContext& save) {
    for (BaseChat* message : unconfirmed(save)) message->setStyle(kUnconfirmed);
    for (auto* deleted : deletedWithoutId(save)) deleted->setType(DeletedMessages::kWithoutId);
    showAsFailed(true, save);
  });
}

void unconfirmed_messages::presenceDidChange() {
  accountStore().saveLater([](SaveContext& save) {
    const Person* own = Accountx::currentAccount()->personIn(save);
    showAsFailed(!own || !own->isOnline(), save);
  });
}

bool unconfirmed_messages::isOne(const BaseChat& message) {
  return message.sendSid() == 0 && message.recvSid() == 0 && !message.isConversation() &&
         (message.state() & kChatStateNO || !isWaitedFor(message));
}

bool unconfirmed_messages::areOnTheirWay() {
  const auto messages = unconfirmed(accountStore().main());
  return std::ranges::any_of(messages, [](const BaseChat* message) { return isWaitedFor(*message); });
}

void unconfirmed_messages::willDelete(double before, SaveContext& save) {
  auto messages = unconfirmed(save);
  messages.removeIf([before](const BaseChat* message) { return message->logTime() >= before; });
  DeletedMessages::remember(messages, save);
}

quint64 unconfirmed_messages::didArrive(const ObjectId& id, const SentMessage& sent,
                                        const MessageNoneSid& acknowledgement, SaveContext& save) {
  const quint64 sendSid = quint64(acknowledgement.sidHigh) << 32 | acknowledgement.sidLow;
  auto* message = save.object<BaseChat>(id);
  if (!message) {
    DeletedMessages::rememberSent(sent, sendSid, true, save);
    return 0;
  }
  const bool isOther = message->recvSid() != 0 && sendSid != 0 && quint64(message->sendSid()) != sendSid;
  const quint64 other = isOther ? release(*message, save) : 0;
  settle(*message, acknowledgement, save);
  return other;
}

quint64 unconfirmed_messages::didFail(const ObjectId& id, const SentMessage& sent, bool mayHaveArrived,
                                      SaveContext& save) {
  auto* message = save.object<BaseChat>(id);
  if (!message) {
    DeletedMessages::rememberSent(sent, 0, mayHaveArrived, save);
    return 0;
  }
  quint64 other = 0;
  if (message->sendSid() != 0 || message->recvSid() != 0) {
    // Its copy has come meanwhile, or that of another message when this one has never left.
    if (mayHaveArrived || message->recvSid() == 0) return 0;
    other = release(*message, save);
    message->setState(message->state() & ~kChatStateSucc);
  }
  message->sendFailDealInContext(save);
  message->setStyle(mayHaveArrived ? kUnconfirmed : QString());
  return other;
}

unconfirmed_messages::Search::Search(SaveContext& save) : save_(save) {
  for (BaseChat* message : unconfirmed(save)) entries_.append({SentMessage::of(*message), message});
  for (auto* deleted : deletedWithoutId(save)) {
    entries_.append({{deleted->personId(), deleted->chatId(), deleted->sendSid()}, nullptr, deleted});
  }
}

bool unconfirmed_messages::Search::areIn(const MessageChat& chat) const {
  const qint64 personId = chat.personId != 0 ? chat.personId : chat.createrId;
  return std::ranges::any_of(entries_, [&](const Entry& entry) {
    return entry.sent.personId == personId && entry.sent.chatId == chat.chatId;
  });
}

bool unconfirmed_messages::Search::confirm(const StoredRecord& record, quint64 sendSid, quint64 recvSid) {
  if (entries_.isEmpty()) return false;
  const auto copy = CopyOfSentMessage::in(record);
  if (!copy) return false;
  const auto isIt = [&](const Entry& entry) { return entry.sent == copy->message; };
  const auto found = std::ranges::find_if(entries_, isIt);
  if (found == entries_.end()) return false;
  const Entry entry = *found;
  entries_.erase(found);
  if (!entry.message) {
    save_.remove(entry.deleted);
    return true;
  }
  settleBy(*copy, *entry.message, sendSid, recvSid);
  // This may be the copy of a message that it has replaced: should its own acknowledgement come, with another
  // id, that one stays away.
  if (std::ranges::any_of(entries_, [&](const Entry& other) { return other.deleted && isIt(other); })) {
    DeletedMessages::rememberReceived(recvSid, save_);
  }
  return true;
}

bool unconfirmed_messages::Search::confirmLate(const CopyOfSentMessage& copy) {
  if (ReceivedMessage::isStored(copy.recvSid, save_)) return false;
  const double earliest = message_time::present() - kLongestWay;
  for (BaseChat* message :
       save_.find<BaseChat>({"sendSid = 0 and recvSid = 0 and style in %@ and logTime > %@",
                             QStringList{kUnconfirmed, kListed, kGivenUp}, earliest},
                            "logTime")) {
    const bool hasArrived = message->state() & kChatStateSucc;  // only its id isn't known
    if (hasArrived || message->isConversation() || SentMessage::of(*message) != copy.message) continue;
    entries_.removeIf([message](const Entry& entry) { return entry.message == message; });
    settleBy(copy, *message, 0, copy.recvSid);
    return true;
  }
  return false;
}

void unconfirmed_messages::Search::settleBy(const CopyOfSentMessage& copy, BaseChat& message, quint64 sendSid,
                                            quint64 recvSid) {
  MessageNoneSid acknowledgement;
  acknowledgement.sidHigh = quint32(sendSid >> 32);
  acknowledgement.sidLow = quint32(sendSid);
  acknowledgement.serverTime = copy.time;
  message.setRecvSid(qint64(recvSid));
  settle(message, acknowledgement, save_);
  // Without its picture or voice it is still to be sent again.
  const FileTranslation* file = message.fileTranslations().value(0);
  if (file && !(message.state() & kChatStateFileTransmited) && !file->isOnItsWay()) {
    message.setState(message.state() | kChatStateFail);
  }
}

void unconfirmed_messages::didGetList(SaveContext& save) {
  for (BaseChat* message : unconfirmed(save)) {
    if (!isWaitedFor(*message)) message->setStyle(kListed);
  }
  for (auto* deleted : deletedWithoutId(save)) deleted->setType(DeletedMessages::kWithoutIdListed);
}

void unconfirmed_messages::giveUp(SaveContext& save) {
  for (BaseChat* message : unconfirmed(save)) {
    if (message->style() != kListed) continue;
    message->setStyle({});
    const FileTranslation* file = message->fileTranslations().value(0);
    const bool isUnderWay = file && file->isOnItsWay();
    if (message->state() & kChatStateSucc || isUnderWay) continue;
    message->sendFailDealInContext(save);
    message->setStyle(kGivenUp);
  }
  save.removeAll(save.find<UnRecvMessageList>({"type = %d", DeletedMessages::kWithoutIdListed}));
}
