#include "store/receiving/asked_messages.h"

#include "protocol/session/session_context.h"

#include <utility>

namespace {

quint32 session() { return SessionContext::contextWithIdentifier(kWServerContext).sessionId(); }

}  // namespace

AskedMessages::AskedMessages() : session_(session()) {}

bool AskedMessages::forgetLost() {
  const quint32 now = session();
  const bool isLost = std::exchange(session_, now) != now;
  if (isLost) recvSids.clear();
  return isLost;
}
