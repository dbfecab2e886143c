#include "store/receiving/unconfirmed_messages.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/base/clock.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/public_group_chat_detail.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/records/messages/base_chat_recv_vo.h"
#include "store/records/sync/message_list_sync.h"
#include "transfer/file_translation.h"

#include <mutex>

namespace {

std::mutex mutex;
QList<ObjectId> leftOver;
std::atomic<bool> hasList = false;

QList<ObjectId> left() {
  std::lock_guard lock(mutex);
  return leftOver;
}

template <class Message>
BaseChat* undelivered(const char* condition, const BaseChat* chat, const BaseChatRecvVo& copy,
                      SaveContext& save) {
  if (!chat) return nullptr;
  const double time = copy.time - kSecondsFrom1970To2001;
  return save.first<Message>(Predicate(condition, chat, time - 60, time + 60) &&
                                 Predicate("content = %@ and sendSid = 0 and (state & %d) = %d", copy.context,
                                           kChatStateSend | kChatStateSucc, kChatStateSend),
                             "logTime");
}

BaseChat* undelivered(const BaseChatRecvVo& copy, SaveContext& save) {
  const quint32 first = copy.recverIds.value(0);
  switch (copy.type) {
    case 1:
      return undelivered<SingleChatDetail>(
          "singleChat = %@ and logTime > %@ and logTime < %@",
          save.first<SingleChat>({"subquery(partners, $person, $person.personId = %lld).@count = 1", first}),
          copy, save);
    case 2:
      return undelivered<GroupChatDetail>(
          "groupChat = %@ and logTime > %@ and logTime < %@",
          save.first<GroupChat>({"chatId = %@ and creater.personId = %@", copy.recverIds.value(1), first}),
          copy, save);
    case 5:
      return undelivered<PublicGroupChatDetail>("chat = %@ and logTime > %@ and logTime < %@",
                                                save.first<PublicGroupChat>({"chatId = %u", first}), copy,
                                                save);
    default:
      return nullptr;
  }
}

bool isOf(const MessageChat& announced, const BaseChat* chat) {
  if (auto* single = dynamic_cast<const SingleChat*>(chat)) {
    auto* partner = single->partners().value(0);
    return announced.type == 1 && partner && partner->personId() == announced.personId;
  }
  if (auto* group = dynamic_cast<const GroupChat*>(chat)) {
    return announced.type == 2 && group->chatId() == announced.chatId && group->creater() &&
           group->creater()->personId() == announced.createrId;
  }
  auto* group = dynamic_cast<const PublicGroupChat*>(chat);
  return group && announced.type == 3 && group->chatId() == announced.chatId;
}

// A conversation keeps the state in which its latest message was written.
bool isConversation(const BaseChat* chat) {
  return dynamic_cast<const SingleChat*>(chat) || dynamic_cast<const GroupChat*>(chat) ||
         dynamic_cast<const PublicGroupChat*>(chat);
}

void mark(bool isFailed, SaveContext& save) {
  for (const ObjectId& id : left()) {
    auto* message = save.object<BaseChat>(id);
    if (!message || !(message->state() & kChatStateNO) || !message->fileTranslations().isEmpty()) continue;
    message->setState(isFailed ? message->state() | kChatStateFail : message->state() & ~kChatStateFail);
  }
}

}  // namespace

void unconfirmed_messages::storeDidOpen() {
  hasList = false;
  accountStore().saveLater([](SaveContext& save) {
    QList<ObjectId> sending;
    // What the server knows has an id: the others are few, and found without reading all messages.
    for (auto* message :
         save.find<BaseChat>({"sendSid = 0 and recvSid = 0 and (state & %d) > 0", kChatStateNO})) {
      if (!isConversation(message)) sending.append(message->objectID());
    }
    {
      std::lock_guard lock(mutex);
      leftOver = sending;
    }
    mark(true, save);
  });
}

void unconfirmed_messages::presenceDidChange() {
  accountStore().saveLater([](SaveContext& save) {
    if (left().isEmpty()) return;
    const Person* own = Accountx::currentAccount()->personIn(save);
    mark(!own || !own->isOnline(), save);
  });
}

void unconfirmed_messages::didGetList() { hasList = true; }

bool unconfirmed_messages::areIn(const MessageChat& chat, SaveContext& save) {
  return std::ranges::any_of(left(), [&](const ObjectId& id) {
    auto* message = save.object<BaseChat>(id);
    return message && (message->state() & kChatStateNO) && isOf(chat, message->conversation());
  });
}

bool unconfirmed_messages::confirm(const BaseChatRecvVo& copy, quint64 sendSid, SaveContext& save) {
  auto* message = undelivered(copy, save);
  if (!message) return false;
  message->setState((message->state() & ~(kChatStateNO | kChatStateFail)) | kChatStateSucc);
  // Without its picture or voice it is still to be sent again.
  const FileTranslation* file = message->fileTranslations().value(0);
  if (file && !(message->state() & kChatStateFileTransmited) && !file->isOnItsWay()) {
    message->setState(message->state() | kChatStateFail);
  }
  message->setSendSid(qint64(sendSid));
  message->setRecvSid(qint64(copy.recvSid));
  message->setServerTime(copy.time, save);
  return true;
}

void unconfirmed_messages::giveUp(SaveContext& save) {
  if (!hasList) return;
  for (const ObjectId& id : left()) {
    auto* message = save.object<BaseChat>(id);
    if (message && (message->state() & kChatStateNO)) message->sendFailDealInContext(save);
  }
  std::lock_guard lock(mutex);
  leftOver.clear();
}
