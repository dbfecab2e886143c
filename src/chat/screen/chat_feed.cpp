#include "chat/screen/chat_feed.h"

#include "api/requests/comm_manager.h"
#include "chat/screen/rows/message_files.h"
#include "platform/base/delegate.h"
#include "platform/base/thread_manager.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/history/conversation_messages.h"
#include "store/receiving/session_service.h"
#include "store/receiving/un_recv_message_list.h"

namespace {

const Sort kNewestFirst = Sort::descending("logTime,style");
// What is written meanwhile comes behind them, and from a server far away each takes a third of a second.
constexpr int kMostMissedAtOnce = 20;

// To the server.
constexpr const char* kKnown = "sendSid >= 1 or recvSid >= 1";
bool isKnown(const BaseChat& chat) { return chat.sendSid() >= 1 || chat.recvSid() >= 1; }

}  // namespace

ChatFeed::ChatFeed(const objects::Entity& entity, Predicate messages, const BaseChat& chat)
    : entity_(entity), messages_(std::move(messages)), chat_(chat) {
  changes_.didChangeObject = [this](const ListChange& change) { didChangeObject(change); };
  changes_.didChangeContent = [this] { didChangeContent(); };
  synced_ = observe(kMessageSyncEndNotice, [this](const Notification& notice) {
    didFetch(notice.object.toString().toULongLong(), {});
  });
  // The others come by themselves.
  syncing_ = observe(kMessagesComeNotice, [this](const Notification& notice) {
    didFetch(notice.object.toString().toULongLong(), "recvWhenLogin=NO");
  });
}

std::shared_ptr<ChatFeed> ChatFeed::withChat(const BaseChat& chat, bool isFromYWDataLine) {
  const auto all = ConversationMessages::of(&chat);
  const auto shown = isFromYWDataLine ? all.where({"usbLink > %d", -1}) : all;
  return std::shared_ptr<ChatFeed>(new ChatFeed(*shown.entity, shown.predicate, chat));
}

QList<BaseChat*> ChatFeed::loadNewest() {
  chatFRC_ = std::make_shared<LiveList>(accountStore(), entity_, messages_, kNewestFirst,
                                        LiveOptions{.limit = kPage});
  chatFRC_->delegate = delegateOf(this, &ChatFeed::changes_);
  chatFRC_->fetch();
  newestRecvSid_ = chat_.recvSid();
  SessionService::fetchFirst(chat_);
  QList<BaseChat*> newest;
  for (int i = 0; i < chatFRC_->count(); ++i) newest.append(static_cast<BaseChat*>(chatFRC_->objectAt(i)));
  take(newest);
  findMentions();
  return newest;
}

void ChatFeed::take(const QList<BaseChat*>& newestFirst) {
  for (BaseChat* chat : newestFirst) {
    loaded_.insert(chat);
    if (isKnown(*chat)) setOldestKnown(*chat);
  }
  if (!newestFirst.isEmpty()) upMostRecordTime_ = newestFirst.last()->logTime();
}

void ChatFeed::setOldestKnown(const BaseChat& chat) {
  oldestKnown_ = {quint64(chat.recvSid()), quint64(chat.sendSid())};
  oldestKnownTime_ = chat.logTime();
}

void ChatFeed::noteKnown(const BaseChat& chat) {
  if (isKnown(chat) && (!oldestKnownTime_ || chat.logTime() < *oldestKnownTime_)) setOldestKnown(chat);
}

// Older messages.

QList<BaseChat*> ChatFeed::fetchOldRecord(int count, const Predicate& which) const {
  if (loaded_.isEmpty() || count < 1) return {};
  // Messages of the very same time may stand on both sides of a page's end.
  const Predicate notNewer = messages_ && Predicate("logTime <= %@", upMostRecordTime_) && which;
  for (int limit = count + 1;; limit *= 2) {
    const auto found = accountStore().main().findObjects(entity_, notNewer, kNewestFirst, limit);
    QList<BaseChat*> older;
    for (auto* object : found) {
      auto* chat = static_cast<BaseChat*>(object);
      if (!loaded_.contains(chat) && older.size() < count) older.append(chat);
    }
    if (older.size() == count || found.size() < limit) return older;
  }
}

int ChatFeed::distanceTo(const BaseChat& message) const {
  if (loaded_.contains(&message)) return 0;
  return accountStore().main().countObjects(
      entity_,
      messages_ && Predicate("logTime <= %@ and logTime >= %@", upMostRecordTime_, message.logTime()));
}

// Empty while the server knows none of those that are loaded.
Predicate ChatFeed::sideOfOldestKnown(bool isOlder) const {
  const auto [recvSid, sendSid] = oldestKnown_;
  if (sendSid != 0) return {isOlder ? "sendSid < %llu" : "sendSid > %llu", sendSid};
  if (recvSid != 0) return {isOlder ? "recvSid < %llu" : "recvSid > %llu", recvSid};
  return {};
}

int ChatFeed::unreadInGaps() const {
  const Predicate newer = sideOfOldestKnown(false);
  const auto unread = UnRecvMessageList::unReadPredicateWithChat(&chat_, chat_.recvSid());
  return unread && !newer.isEmpty() ? accountStore().main().count<UnRecvMessageList>(*unread && newer) : 0;
}

QList<ChatFeed::Announced> ChatFeed::fetchUnRecvMessageList(int count, bool isOlder,
                                                            const Predicate& which) const {
  const Predicate side = sideOfOldestKnown(isOlder);
  if (side.isEmpty() || count < 1) return {};
  QList<Announced> sids;
  for (const auto& row : accountStore().main().distinct<UnRecvMessageList>(
           {"recvSid", "sendSid"}, UnRecvMessageList::ofConversation(chat_) && side && which,
           Sort::descending("recvSid"), count + int(asked_.recvSids.size()))) {
    const Announced sid{quint64(row[0].integer()), quint64(row[1].integer())};
    if (!asked_.recvSids.contains(sid.recvSid) && sids.size() < count) sids.append(sid);
  }
  return sids;
}

QList<quint64> ChatFeed::sortAndDownloadWithChats(const QList<BaseChat*>& chats, const QList<Announced>& sids,
                                                  int count) {
  const auto isOlder = [](const BaseChat* chat, const Announced& sid) {
    return (chat->recvSid() >= 1 && quint64(chat->recvSid()) < sid.recvSid) ||
           (chat->sendSid() >= 1 && quint64(chat->sendSid()) < sid.sendSid);
  };
  QList<quint64> wanted;
  int passed = 0;  // stored messages before the announced one
  for (const Announced& sid : sids) {
    while (passed < chats.size() && !isOlder(chats[passed], sid)) ++passed;
    if (passed + wanted.size() >= count) break;
    wanted.append(sid.recvSid);
  }
  return wanted;
}

bool ChatFeed::hasOlder() const {
  return !fetchOldRecord(1).isEmpty() || !fetchUnRecvMessageList(1).isEmpty();
}

void ChatFeed::loadOlder(int count) {
  if (isLoading_) return;
  isLoading_ = true;
  wanted_ = count;
  loadPage();
}

void ChatFeed::loadPage() {
  const auto older = fetchOldRecord(wanted_);
  // Without the server the page has to do with what is here. What the server doesn't know has no place among
  // the announced ones: they may stand on both sides of it.
  const auto sids = message_files::isUserOnline()
                        ? sortAndDownloadWithChats(fetchOldRecord(wanted_, kKnown),
                                                   fetchUnRecvMessageList(wanted_), wanted_)
                        : QList<quint64>();
  needDownloadSids_ = sids;
  if (sids.isEmpty()) return deliver(older);
  asked_.recvSids.unite(QSet<quint64>(sids.begin(), sids.end()));
  CommManager::getMessage(sids, {}, [feed = weak_from_this(), sids] {
    const auto kept = feed.lock();
    if (kept && kept->needDownloadSids_ == sids) kept->deliver(kept->fetchOldRecord(kept->wanted_));
  });
}

// After a break the server sends the newest by itself. The others belong between the rows that are shown.
void ChatFeed::fetchMissed(const Predicate& which) {
  if (!message_files::isUserOnline()) return;
  QList<quint64> sids;
  for (const Announced& missed : fetchUnRecvMessageList(kMostMissedAtOnce, false, which))
    sids.append(missed.recvSid);
  asked_.recvSids.unite(QSet<quint64>(sids.begin(), sids.end()));
  missedSids_ = sids;
  CommManager::getMessage(sids, {}, {});
}

void ChatFeed::didFetch(quint64 recvSid, const Predicate& missed) {
  const bool isLost = asked_.forgetLost();
  // What the last session was to bring comes no more.
  const auto haveCome = [&](const QList<quint64>& sids) {
    return isLost || AskedMessages::haveCome(sids, recvSid);
  };
  if (!needDownloadSids_.isEmpty() && haveCome(needDownloadSids_)) loadPage();
  if (needDownloadSids_.isEmpty() && haveCome(missedSids_)) fetchMissed(missed);
}

void ChatFeed::deliver(const QList<BaseChat*>& older) {
  needDownloadSids_.clear();
  isLoading_ = false;
  take(older);
  ask(delegate, &ChatFeedDelegate::didLoadOlder, older);
}

// New messages.

void ChatFeed::didChangeObject(const ListChange& change) {
  if (change.kind == ListChange::kDelete) return;
  auto* chat = static_cast<BaseChat*>(change.object);
  if (chat->isGone()) return;  // deleted meanwhile
  if (loaded_.contains(chat)) {
    noteKnown(*chat);  // the server hears of the user's own after they are shown
    // Those that wait behind another one move with it. Who has joined may get his name later.
    if (!change.isChanged("state") && !change.isChanged("logTime") && !change.isChanged("content")) return;
    // A picture may be found to have arrived, at the server's time.
    const bool isStep = !chat->fileTranslations().isEmpty() && !change.isChanged("logTime");
    ask(delegate, isStep ? &ChatFeedDelegate::didChangeFileState : &ChatFeedDelegate::didChangeState, *chat);
    return;
  }
  if (!change.isNew) return;
  if (chat->hasAtMe()) mentions_.append(chat);
  const bool isLate = chat->recvSid() >= 1 && chat->recvSid() < newestRecvSid_;
  if (!isLate) return added_.append(chat);
  // One that was missing between older ones comes with its page, unless that has been shown already.
  if (loaded_.isEmpty() || chat->logTime() <= upMostRecordTime_) return;
  loaded_.insert(chat);
  late_.append(chat);
}

void ChatFeed::didChangeContent() {
  if (const auto late = std::exchange(late_, {}); !late.isEmpty())
    ask(delegate, &ChatFeedDelegate::didFillGap, late);
  const auto added = std::exchange(added_, {});
  for (BaseChat* chat : added) {
    loaded_.insert(chat);
    newestRecvSid_ = std::max(newestRecvSid_, chat->recvSid());
    // What was missed comes after a first text of the user's own.
    if (loaded_.size() == 1 || chat->logTime() < upMostRecordTime_) upMostRecordTime_ = chat->logTime();
    noteKnown(*chat);
  }
  if (!added.isEmpty()) ask(delegate, &ChatFeedDelegate::didAddChats, added);
  ask(delegate, &ChatFeedDelegate::didChangeContent);
}

// Mentions of the user.

void ChatFeed::findMentions() {
  if (chat_.kind() == kRecentSingleChat) return;
  // The marks are no column of their own: a long conversation has to be read for them, so a worker does.
  const auto found = std::make_shared<QList<ObjectId>>();
  ThreadManager::executeInBackgroundWithBlock(
      [found, &entity = entity_, marked = messages_ && Predicate("style CONTAINS %@", kAtMeFlag)] {
        accountStore().read([&](ObjectContext& context) {
          for (auto* chat : context.findObjects(entity, marked)) found->append(chat->objectID());
        });
      },
      [feed = weak_from_this(), found] {
        const auto kept = feed.lock();
        if (!kept || found->isEmpty()) return;
        for (const ObjectId& id : *found) {
          auto* chat = accountStore().main().object<BaseChat>(id);
          if (chat && !kept->mentions_.contains(chat)) kept->mentions_.append(chat);
        }
        ask(kept->delegate, &ChatFeedDelegate::didChangeContent);
      });
}

QList<BaseChat*> ChatFeed::mentions() {
  mentions_.removeIf([](const BaseChat* chat) { return chat->isGone() || !chat->hasAtMe(); });
  std::ranges::sort(mentions_, std::greater(), &BaseChat::logTime);
  return mentions_;
}

void ChatFeed::clearMentions() {
  QList<ObjectId> ids;
  for (const BaseChat* chat : std::exchange(mentions_, {})) ids.append(chat->objectID());
  if (ids.isEmpty()) return;
  accountStore().saveLater([ids](SaveContext& save) {
    for (const ObjectId& id : ids) {
      if (auto* chat = save.object<BaseChat>(id)) chat->setStyle(chat->storedStyle().remove(kAtMeFlag));
    }
  });
}
