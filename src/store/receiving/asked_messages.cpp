#include "store/receiving/asked_messages.h"

#include "protocol/session/session_context.h"
#include "store/receiving/catching_up.h"

#include <utility>

namespace {

std::pair<quint32, int> present() {
  return {SessionContext::contextWithIdentifier(kWServerContext).sessionId(), catching_up::rounds()};
}

}  // namespace

AskedMessages::AskedMessages() : since_(present()) {}

bool AskedMessages::forgetLost() {
  const auto now = present();
  const bool isLost = std::exchange(since_, now) != now;
  if (isLost) recvSids.clear();
  return isLost;
}
