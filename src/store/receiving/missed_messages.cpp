#include "store/receiving/missed_messages.h"

#include "api/requests/comm_manager.h"
#include "platform/objects/object_context.h"
#include "platform/objects/sort.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/receiving/un_recv_message_list.h"

#include <utility>

namespace {

QList<quint64> listed(const Predicate& which, int most = 0) {
  return readStored([&](ObjectContext& context) {
    QList<quint64> recvSids;
    for (const auto& id : context.distinct<UnRecvMessageList>(
             "recvSid", Predicate("recvWhenLogin=YES") && which, "recvSid", most))
      recvSids.append(quint64(id.integer()));
    return recvSids;
  });
}

quint32 presentSession() { return SessionContext::contextWithIdentifier(kWServerContext).sessionId(); }

}  // namespace

bool MissedMessages::isUnderWay() const { return !asked_.isEmpty() && sessionId_ == presentSession(); }

bool MissedMessages::fetch() {
  isListedAgain_ = isUnderWay() && !isGivenUp_;
  if (isListedAgain_) return true;
  sessionId_ = presentSession();
  size_.reset();
  lastAsked_ = 0;
  hasBegun_ = hasOthers_ = false;
  lastGot_ = 0;
  {
    const std::scoped_lock lock(mutex_);
    isOpenedNext_ = true;
  }
  return askForNext();
}

void MissedMessages::didGet(quint64 recvSid) {
  lastGot_ = recvSid;
  if (!asked_.contains(recvSid)) {
    hasOthers_ = true;
  } else if (!std::exchange(hasBegun_, true)) {
    size_.didBegin();
  }
}

bool MissedMessages::goOn() {
  const bool hasBegun = std::exchange(hasBegun_, false), hasOthers = std::exchange(hasOthers_, false);
  lastGot_ = 0;
  if (!isUnderWay()) return false;
  // That was the end of what a screen has asked for. The server may have nothing left of a portion.
  if (hasOthers && !hasBegun) return !isGivenUp_;
  if (hasBegun && !isOfOpened_) size_.didEnd();
  return askForNext();
}

void MissedMessages::putFirst(const Predicate& ofConversation) {
  const std::scoped_lock lock(mutex_);
  opened_ = ofConversation;
  isOpenedNext_ = true;
}

QList<quint64> MissedMessages::missedInOpened() {
  Predicate opened;
  {
    const std::scoped_lock lock(mutex_);
    if (std::exchange(isOpenedNext_, false)) opened = opened_;
  }
  return opened.isEmpty() ? QList<quint64>() : listed(opened);
}

bool MissedMessages::askForNext() {
  auto recvSids = missedInOpened();
  isOfOpened_ = !recvSids.isEmpty();
  if (!isOfOpened_) recvSids = listed({"recvSid > %llu", lastAsked_}, size_.count());
  asked_ = {recvSids.begin(), recvSids.end()};
  isGivenUp_ = false;
  if (recvSids.isEmpty()) {
    if (!std::exchange(isListedAgain_, false)) return false;
    lastAsked_ = 0;
    return askForNext();
  }
  if (!isOfOpened_) lastAsked_ = recvSids.last();
  CommManager::getMessage(recvSids, {}, {});
  return true;
}
