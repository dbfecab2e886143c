#include "store/receiving/asked_messages.h"

#include "platform/objects/object_context.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/receiving/catching_up.h"
#include "store/receiving/un_recv_message_list.h"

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

// Those that have come are announced no more.
bool AskedMessages::haveCome(const QList<quint64>& recvSids, quint64 named) {
  return named == 0 || recvSids.contains(named) ||
         accountStore().main().count<UnRecvMessageList>({"recvSid in %@", recvSids}) == 0;
}
