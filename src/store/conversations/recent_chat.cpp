#include "store/conversations/recent_chat.h"

#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/conversations/message_time.h"
#include "store/conversations/single_chat_detail.h"
#include "store/items/service_msg.h"
#include "store/items/validation_chat_detail.h"
#include "store/receiving/read_report.h"
#include "store/receiving/un_recv_message_list.h"

#include <algorithm>

namespace {

constexpr qint16 kCategories[] = {kRecentBroadCast, kRecentSysChat, kRecentValidation, kRecentOaMsg,
                                  kRecentAffiche};

bool isCategory(qint16 type) { return std::ranges::find(kCategories, type) != std::end(kCategories); }

void readCategory(qint16 type, const BaseChat* newest, SaveContext& save) {
  // The row counts announced items as well. Announced validation items are requests to become friends.
  if (type != kRecentValidation) UnRecvMessageList::clearUnReadNumWithChat(newest, 0, save);
  for (auto* row : save.find<RecentChat>({"type = %d and unReadNum>0", type})) {
    if (type == kRecentValidation) {
      // Requests to become friends stay unread until they are answered.
      auto* item = dynamic_cast<ValidationChatDetail*>(row->chat());
      if (!item || item->validationType() <= 0) continue;
      item->setUnReadNum(0);
      ReadReport::add({item}, save);
    }
    row->setUnReadNum(0);
  }
}

}  // namespace

qint16 RecentChat::typeWithChat(const StoredObject* chat) {
  if (const auto* item = dynamic_cast<const BaseChat*>(chat)) return item->kind();
  return dynamic_cast<const ServiceMsg*>(chat) ? kRecentService : 0;
}

RecentChat* RecentChat::createWithChat(BaseChat* chat, SaveContext& save, bool needChangeLevel) {
  const qint16 type = typeWithChat(chat);
  if (needChangeLevel && isCategory(type)) {
    if (auto* newest = save.first<RecentChat>({"level=%d and type=%d", 0, type})) newest->setLevel(1);
  }
  auto* row = save.create<RecentChat>();
  row->setLastUpdateTime(chat->logTime());
  row->setUnReadNum(chat->unReadNum());
  row->setType(type);
  chat->setRecentChat(row);
  return row;
}

void RecentChat::createWithoutMessage(BaseChat* chat, SaveContext& save) {
  auto* row = chat->recentChat();
  if (!row) row = createWithChat(chat, save);
  row->setLastUpdateTime(message_time::present());
}

RecentChat* RecentChat::updateOrCreateWithChat(BaseChat* chat, SaveContext& save) {
  if (!chat) return nullptr;
  auto* row = chat->recentChat();
  if (!row) row = createWithChat(chat, save, false);
  row->setUnReadNum(chat->unReadNum());
  row->setLastUpdateTime(chat->logTime());
  if (isCategory(row->type())) listNewest(row->type(), save);
  return row;
}

void RecentChat::listNewest(qint16 type, SaveContext& save) {
  auto* newest = save.first<RecentChat>({"type=%d", type}, kNewestFirst);
  if (!newest) return;
  newest->setLevel(0);
  for (auto* folded : save.find<RecentChat>({"level=%d and type=%d and self != %@", 0, type, newest})) {
    folded->setLevel(1);
  }
}

void RecentChat::listNewestOfAll(SaveContext& save) {
  for (const qint16 type : kCategories) listNewest(type, save);
  listNewest(kRecentCallRecord, save);
}

RecentChat* RecentChat::updateOrCreateForCallRecordWithDetailChat(SingleChatDetail* call, SaveContext& save) {
  auto* previous = save.first<SingleChatDetail>(
      {"type != %d and singleChat = %@ and self != %@ and recentChat != nil", -1, call->singleChat(), call},
      Sort::descending("recvSid"));
  if (previous && previous->recvSid() > call->recvSid()) return nullptr;
  auto* newest = save.first<RecentChat>({"level=%d and type=%d", 0, kRecentCallRecord});
  auto* row = previous ? previous->recentChat() : call->recentChat();
  if (!row) {
    row = save.create<RecentChat>();
    row->setType(kRecentCallRecord);
  }
  row->setChat(call);
  if (call->recvSid() >= (newest && newest->chat() ? newest->chat()->recvSid() : 0)) {
    if (newest) newest->setLevel(1);
    row->setLevel(0);
  } else {
    row->setLevel(1);
  }
  row->setLastUpdateTime(call->logTime());
  return row;
}

int RecentChat::realUnReadNum() const {
  return fetchedUnReadNum() + UnRecvMessageList::unReadNumWithChat(chat());
}

qint64 RecentChat::totalUnReadNum(ObjectContext& context) {
  // Mostly there are none, and one question spares one for each conversation.
  const bool hasAnnounced = context.first<UnRecvMessageList>({"read=NO"});
  qint64 total = 0;
  for (const RecentChat* row : context.find<RecentChat>({"level=%d", 0})) {
    total += hasAnnounced ? row->realUnReadNum() : row->fetchedUnReadNum();
  }
  return total;
}

int RecentChat::fetchedUnReadNum() const {
  int count = 0;
  if (isCategory(type())) {
    count = context().count<RecentChat>({"type=%d and unReadNum=1", type()});
  } else if (type() == kRecentService) {
    auto* row = context().first<RecentChat>({"type=%d", type()});
    count = row ? int(row->unReadNum()) : 0;
  } else if (type() == kRecentMail || type() == kRecentCallRecord) {
    count = int(unReadNum());
  } else if (chat()) {
    count = int(chat()->unReadNum());
  }
  return count;
}

void RecentChat::clearUnReadNumAndSaveIfNeed(std::function<void()> didEnd) {
  clearUnReadNum({this}, std::move(didEnd));
}

void RecentChat::clearUnReadNum(const QList<RecentChat*>& rows, std::function<void()> didEnd) {
  std::vector<ObjectStore::Shown> shown;
  QList<std::pair<qint16, ObjectId>> read;
  for (const RecentChat* row : rows) {
    read.append({row->type(), row->chat() ? row->chat()->objectID() : ObjectId()});
    if (!isCategory(row->type()) && row->fetchedUnReadNum() > 0)
      shown.insert(shown.end(), {{row, "unReadNum", 0}, {row->chat(), "unReadNum", 0}});
  }
  accountStore().showAndSaveLater(
      shown,
      [read](SaveContext& save) {
        for (const auto& [type, id] : read) {
          auto* chat = save.object<BaseChat>(id);
          if (isCategory(type)) {
            readCategory(type, chat, save);
          } else if (chat) {
            // Nobody will be led to them in the chat any more, as on the user's other devices.
            if (chat->hasAtMe()) chat->clearSelfAndDetailsAtMeTagInContext(save);
            chat->readInContext(save);
          }
        }
      },
      [didEnd = std::move(didEnd)](const SaveResult& result) {
        if (result.saved) ReadReport::send();
        if (didEnd) didEnd();
      });
}

void RecentChat::cut(const Predicate& rows, const Sort& newestFirst, int most, SaveContext& save) {
  for (auto* row : save.find<RecentChat>(rows, newestFirst, 0, most)) {
    // In the list a category's row stands for all its items.
    const bool standsForAll =
        row->level() == 0 && (isCategory(row->type()) || row->type() == kRecentCallRecord);
    const auto all =
        standsForAll ? save.find<RecentChat>({"type = %d", row->type()}) : QList<RecentChat*>{row};
    const auto announced = row->level() == 0 && row->chat() ? UnRecvMessageList::unReadPredicateWithChat(
                                                                  row->chat(), row->chat()->recvSid())
                                                            : std::nullopt;
    const bool waits = std::ranges::any_of(all, &RecentChat::isWaiting) ||
                       (announced && save.first<UnRecvMessageList>(*announced));
    if (!waits) save.remove(row);
  }
}

void RecentChat::removeAll(qint16 type, SaveContext& save, const Predicate& rows) {
  for (auto* row : save.find<RecentChat>(Predicate("type = %d", type) && rows)) {
    const auto* request = dynamic_cast<ValidationChatDetail*>(row->chat());
    if (request && request->isOpen()) {
      row->setLevel(1);
    } else {
      save.remove(row);
    }
  }
}

bool RecentChat::isWaiting() const {
  if (!chat()) return false;
  if (unReadNum() > 0 || chat()->unReadNum() > 0) return true;
  const auto* request = dynamic_cast<ValidationChatDetail*>(chat());
  return (request && request->isOpen()) || !chat()->inputContent().isEmpty();
}
