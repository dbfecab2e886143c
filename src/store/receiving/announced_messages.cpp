#include "store/receiving/announced_messages.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "directory/person.h"
#include "platform/objects/object_context.h"
#include "platform/objects/sort.h"
#include "store/account/account_store.h"
#include "store/receiving/session_service.h"
#include "store/receiving/un_recv_message_list.h"

#include <algorithm>

namespace {

constexpr int kFirst = 5, kMost = 100;

}  // namespace

AnnouncedMessages::AnnouncedMessages(Wanted wanted, DidCome didCome, int mostInSession)
    : wanted_(std::move(wanted)),
      didCome_(std::move(didCome)),
      mostInSession_(mostInSession),
      atOnce_(didCome_ ? kMost : kFirst, kMost) {
  synced_ = observe(kMessageSyncEndNotice, [this](const Notification& notice) {
    didSynchronise(notice.object.toString().toULongLong());
  });
  syncing_ = observe(kMessagesComeNotice, [this](const Notification& notice) {
    const quint64 recvSid = notice.object.toString().toULongLong();
    if (asked_.recvSids.contains(recvSid)) didSynchronise(recvSid);
  });
}

void AnnouncedMessages::fetch() {
  const Person* own = Accountx::currentAccount()->person();
  if (!underWay_.isEmpty() || left_ == 0 || !own || !own->isOnline()) return;
  const int most = std::min(atOnce_.count(), left_);
  QList<quint64> sids;
  for (const Predicate& wanted : wanted_()) {
    for (const StoredValue& value : accountStore().main().distinct<UnRecvMessageList>(
             "recvSid", wanted, Sort::descending("recvSid"), most + int(asked_.recvSids.size()))) {
      const auto sid = quint64(value.integer());
      if (sids.size() < most && !asked_.recvSids.contains(sid)) sids.append(sid);
    }
    if (sids.size() == most) break;
  }
  underWay_ = sids;
  atOnce_.didBegin();
  left_ -= int(sids.size());
  asked_.recvSids.unite(QSet<quint64>(sids.begin(), sids.end()));
  CommManager::getMessage(sids, {}, {});
}

// Those that have come are announced no more. One that the server no longer has stays, and is asked for once.
void AnnouncedMessages::didSynchronise(quint64 recvSid) {
  QSet<quint64> left;
  for (const StoredValue& sid : accountStore().main().distinct<UnRecvMessageList>(
           "recvSid", {"recvSid in %@", asked_.recvSids.values()})) {
    left.insert(quint64(sid.integer()));
  }
  const bool haveCome = left.size() < asked_.recvSids.size();
  asked_.recvSids = left;
  const bool isLost = asked_.forgetLost();
  // That may have been the end of what another screen has asked for.
  const bool hasEnded = isFetching() && (isLost || AskedMessages::haveCome(underWay_, recvSid));
  if (hasEnded) {
    if (!didCome_) atOnce_.didEnd();  // no screen waits for these
    underWay_.clear();
  }
  if (isLost) {
    left_ = mostInSession_;
    atOnce_.reset();
  }
  if ((haveCome || hasEnded) && didCome_) didCome_();
  fetch();
}
