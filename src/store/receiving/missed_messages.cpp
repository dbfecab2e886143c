#include "store/receiving/missed_messages.h"

#include "api/requests/comm_manager.h"
#include "platform/objects/object_context.h"
#include "platform/objects/sort.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/receiving/un_recv_message_list.h"

#include <utility>

namespace {

quint32 presentSession() { return SessionContext::contextWithIdentifier(kWServerContext).sessionId(); }

}  // namespace

bool MissedMessages::isUnderWay() const { return !asked_.isEmpty() && sessionId_ == presentSession(); }

bool MissedMessages::fetch() {
  isListedAgain_ = isUnderWay() && !isGivenUp_;
  if (isListedAgain_) return true;
  sessionId_ = presentSession();
  size_.reset();
  lastAsked_ = 0;
  hasBegun_ = false;
  other_ = 0;
  return askForNext();
}

void MissedMessages::didGet(quint64 recvSid) {
  if (!asked_.contains(recvSid)) {
    other_ = recvSid;
  } else if (!std::exchange(hasBegun_, true)) {
    size_.didBegin();
  }
}

bool MissedMessages::goOn() {
  const bool hasBegun = std::exchange(hasBegun_, false), hasOthers = std::exchange(other_, 0) != 0;
  if (!isUnderWay()) return false;
  // That was the end of what a screen has asked for. The server may have nothing left of a portion.
  if (hasOthers && !hasBegun) return !isGivenUp_;
  if (hasBegun) size_.didEnd();
  return askForNext();
}

bool MissedMessages::askForNext() {
  const auto recvSids = readStored([this](ObjectContext& context) {
    QList<quint64> ids;
    for (const auto& id : context.distinct<UnRecvMessageList>(
             "recvSid", {"recvWhenLogin=YES and recvSid > %llu", lastAsked_}, "recvSid", size_.count()))
      ids.append(quint64(id.integer()));
    return ids;
  });
  asked_ = {recvSids.begin(), recvSids.end()};
  isGivenUp_ = false;
  if (recvSids.isEmpty()) {
    if (!std::exchange(isListedAgain_, false)) return false;
    lastAsked_ = 0;
    return askForNext();
  }
  lastAsked_ = recvSids.last();
  CommManager::getMessage(recvSids, {}, {});
  return true;
}
