#include "service/messages/im_server.h"

#include "protocol/codec/records/login_handle.h"
#include "protocol/codec/records/login_result.h"
#include "protocol/codec/records/message_ack.h"

namespace {

constexpr quint16 kComputers = 1;  // the highest source type of a computer

}  // namespace

ImServer::ImServer(Organisation& organisation, const QByteArray& passwordDigest)
    : SessionServer(CommandTable::imServer()), organisation_(organisation), passwordDigest_(passwordDigest) {
  friends_.friendCheckOf = [this](quint32 personId) {
    const auto* person = organisation_.personWithId(personId);
    return person ? person->friendCheck : 0;
  };
  groups_.nameOf = [this](quint32 personId) {
    const auto* person = organisation_.personWithId(personId);
    return person ? person->name : QString();
  };
}

std::optional<quint32> ImServer::judge(const QByteArray& packet, Login& login) {
  LoginHandle request;
  if (!request.parseWithData(packet)) return std::nullopt;
  const auto* person = organisation_.personWithAccount(request.mUsername);
  if (!person || request.mPassword.toLatin1() != passwordDigest_) return 0;
  login = {person->id, request.mLoginId, request.divice_id, request.mSourcetype, request.mul_online != 0};
  login.mayOnlyRead = loginAnswer == 4u;
  return loginAnswer.value_or(1);
}

QByteArray ImServer::loginResult(quint32 code, const QString& securityCode) const {
  LoginResult result;
  result.setCmd(4);
  result.mAck = code;
  result.lastLoginTime = ServerTime::now();
  result.orgType = organisation_.mode;
  result.securityCode = securityCode;
  return result.toData();
}

void ImServer::signedIn(ClientSession& session) {
  clients_.insert(session.personId());
  if (session.login().allowsOthers) return;
  MessageAck order;
  order.setCmd(5);
  order.mAck = 8;  // signed in elsewhere
  for (ClientSession* other : sessionsOf(session.personId())) {
    if (other != &session && other->login().sourceType > kComputers) other->dismiss(order);
  }
}

quint64 ImServer::idFor(quint16 cmd) {
  constexpr quint16 kMessages[] = {17, 21, 23, 41, 43, 74, 226, 245};
  return std::ranges::find(kMessages, cmd) != std::end(kMessages) ? post_.nextId() : 0;
}
