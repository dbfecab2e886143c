#include "service/sessions/session_server.h"

#include "platform/base/clock.h"
#include "protocol/codec/records/message_none_sid.h"

#include <QRandomGenerator>

namespace {

quint32 randomNumber() { return QRandomGenerator::global()->bounded(1u, 0xFFFFFFFFu); }

}  // namespace

void SessionServer::receive(const QByteArray& datagram, const Answer& answer) {
  const std::optional<Messagex> header = Messagex::fastParseWithData(datagram);
  if (!header || header->mLen != datagram.size()) return;
  if (header->mCmd == commands_.login) return logIn(datagram, answer);

  const auto found = sessions_.find(header->mSessionID);
  const bool isAcknowledgement =
      header->mCmd == commands_.acknowledgement || header->mCmd == commands_.acknowledgementWithId;
  if (found == sessions_.end()) {
    if (!isAcknowledgement) meetStranger(*header, answer);
    return;
  }
  ClientSession& session = *found->second.session;
  session.hear(answer);
  const quint32 seqNum = session.unmasked(header->mSeqNum);
  if (isAcknowledgement) {
    session.acknowledged(seqNum);
  } else if (session.isOver()) {
    // Who has left may have missed the answer to that. Who is sent away hears of it before anything else.
    const bool isRepeated = header->mCmd == commands_.logoutRequest && !session.accept(seqNum);
    if (!isRepeated && !session.isBeingDismissed()) meetStranger(*header, answer);
  } else if (session.accept(seqNum)) {
    QByteArray plain = datagram;
    Messagex::stamp(plain, seqNum, header->mSessionID);
    handle(found->second, plain, {header->mLen, header->mCmd, seqNum, header->mSessionID});
  }
}

QList<ClientSession*> SessionServer::sessionsOf(quint32 personId) const {
  QList<ClientSession*> sessions;
  for (const auto& [id, client] : sessions_) {
    if (client.session->personId() == personId && !client.session->isOver()) {
      sessions.append(client.session.get());
    }
  }
  return sessions;
}

void SessionServer::push(const std::set<quint32>& personIds, const Parser& record) const {
  for (const quint32 personId : personIds) {
    for (ClientSession* session : sessionsOf(personId)) session->push(record);
  }
}

void SessionServer::pushToOthers(const ClientSession& session, const Parser& record) const {
  for (ClientSession* other : sessionsOf(session.personId())) {
    if (other != &session) other->push(record);
  }
}

QString SessionServer::newSecurityCode() const { return QString::number(randomNumber()); }

void SessionServer::logIn(const QByteArray& packet, const Answer& answer) {
  Login login;
  const std::optional<quint32> code = judge(packet, login);
  if (!code) return;
  if (!isWelcome(*code)) {
    QByteArray refusal = loginResult(*code, {});
    Messagex::stamp(refusal, 1, 0);
    return answer(refusal);
  }
  for (const auto& [id, client] : sessions_) {
    const Login& known = client.session->login();
    if (!client.session->isOver() && known.personId == login.personId && known.loginId == login.loginId &&
        known.deviceId == login.deviceId) {
      return answer(client.loginResult);
    }
  }
  const quint32 id = randomNumber();
  const QString securityCode = newSecurityCode();
  Client& client = sessions_[id];
  client.session = std::make_unique<ClientSession>(id, login, securityCode);
  client.loginResult = loginResult(*code, securityCode);
  Messagex::stamp(client.loginResult, 1, id);
  answer(client.loginResult);
  signedIn(*client.session);
}

void SessionServer::meetStranger(const Messagex& header, const Answer& answer) {
  const int cmd = commands_.serverAsksForLogin ? commands_.login : commands_.forcedLogin;
  if (cmd < 0) return;
  QByteArray order = Messagex::messageWithCMD(quint16(cmd), Messagex::kSize).toData();
  Messagex::stamp(order, randomNumber(), header.mSessionID);
  answer(order);
}

void SessionServer::handle(Client& client, const QByteArray& packet, const Messagex& header) {
  ClientSession& session = *client.session;
  const bool isWhole = client.joiner.add(packet) == FragmentJoiner::State::whole;

  Request request{session, isWhole ? idFor(header.mCmd) : 0, quint32(Clock::shared().since1970())};
  QByteArray acknowledgement;
  if (request.sid != 0) {
    MessageNoneSid ids;
    ids.setCmd(quint16(commands_.acknowledgementWithId));
    ids.sidHigh = quint32(request.sid >> 32);
    ids.sidLow = quint32(request.sid);
    ids.serverTime = request.time;
    acknowledgement = ids.toData();
  } else {
    acknowledgement = Messagex::messageWithCMD(quint16(commands_.acknowledgement), Messagex::kSize).toData();
  }
  Messagex::stamp(acknowledgement, header.mSeqNum, header.mSessionID);
  session.acknowledge(acknowledgement);

  if (!isWhole) return;
  // A server that answers a logout lets the answer reach the client first.
  if (header.mCmd == commands_.logoutRequest && commands_.logoutRequest == commands_.logout) session.end();
  const auto handler = handlers_.find(header.mCmd);
  if (handler != handlers_.end()) handler->second(request, client.joiner.takePacket());
}
