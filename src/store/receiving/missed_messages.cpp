#include "store/receiving/missed_messages.h"

#include "api/requests/comm_manager.h"
#include "platform/objects/object_context.h"
#include "platform/objects/sort.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/receiving/un_recv_message_list.h"

#include <mutex>
#include <utility>

namespace {

std::mutex beginningMutex;
std::weak_ptr<const Predicate> beginning;

quint32 presentSession() { return SessionContext::contextWithIdentifier(kWServerContext).sessionId(); }

}  // namespace

std::shared_ptr<const Predicate> MissedMessages::beginWith(const BaseChat& chat) {
  const auto first = std::make_shared<const Predicate>(UnRecvMessageList::ofConversation(chat));
  const std::scoped_lock lock(beginningMutex);
  beginning = first;
  return first;
}

bool MissedMessages::isUnderWay() const { return !asked_.isEmpty() && sessionId_ == presentSession(); }

bool MissedMessages::fetch() {
  isListedAgain_ = isUnderWay() && !isGivenUp_;
  if (isListedAgain_) return true;
  sessionId_ = presentSession();
  size_.reset();
  lastAsked_ = 0;
  preferred_.clear();
  hasBegun_ = false;
  other_ = 0;
  return askForNext();
}

void MissedMessages::didGet(quint64 recvSid) {
  const bool isOfPortion = asked_.contains(recvSid);
  if (!isOfPortion || preferred_.contains(recvSid)) other_ = recvSid;
  if (isOfPortion && !std::exchange(hasBegun_, true)) size_.didBegin();
}

bool MissedMessages::goOn() {
  const bool hasBegun = std::exchange(hasBegun_, false), hasOthers = std::exchange(other_, 0) != 0;
  if (!isUnderWay()) return false;
  // That was the end of what a screen has asked for. The server may have nothing left of a portion.
  if (hasOthers && !hasBegun) return !isGivenUp_;
  if (hasBegun) size_.didEnd();
  return askForNext();
}

// Of the preferred ones some may not be stored yet.
QList<quint64> MissedMessages::next(const Predicate& wanted) const {
  return readStored([&](ObjectContext& context) {
    QList<quint64> ids;
    for (const auto& id :
         context.distinct<UnRecvMessageList>("recvSid", Predicate("recvWhenLogin=YES") && wanted, "recvSid",
                                             size_.count() + int(preferred_.size()))) {
      const auto recvSid = quint64(id.integer());
      if (ids.size() < size_.count() && !preferred_.contains(recvSid)) ids.append(recvSid);
    }
    return ids;
  });
}

bool MissedMessages::askForNext() {
  const auto first = [] {
    const std::scoped_lock lock(beginningMutex);
    return beginning.lock();
  }();
  auto recvSids = first ? next(*first) : QList<quint64>();
  if (!recvSids.isEmpty()) {
    preferred_.unite({recvSids.begin(), recvSids.end()});
  } else if (recvSids = next({"recvSid > %llu", lastAsked_}); !recvSids.isEmpty()) {
    lastAsked_ = recvSids.last();
  }
  asked_ = {recvSids.begin(), recvSids.end()};
  isGivenUp_ = false;
  if (recvSids.isEmpty()) {
    if (!std::exchange(isListedAgain_, false)) return false;
    lastAsked_ = 0;
    preferred_.clear();
    return askForNext();
  }
  CommManager::getMessage(recvSids, {}, {});
  return true;
}
