#include "store/receiving/asked_messages.h"

#include "protocol/session/session_context.h"

#include <utility>

namespace {

quint32 session() { return SessionContext::contextWithIdentifier(kWServerContext).sessionId(); }

}  // namespace

AskedMessages::AskedMessages() : session_(session()) {}

void AskedMessages::forgetLost() {
  const quint32 now = session();
  if (std::exchange(session_, now) != now) recvSids.clear();
}
