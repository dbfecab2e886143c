#include "protocol/session/simulated_session.h"

#include "protocol/session/engine/session_timing.h"

#include <QtEndian>

QByteArray bodyOf(int number, int size) {
  QByteArray body(std::max(size, 4), char('a' + number % 26));
  qToBigEndian(quint32(number), body.data());
  return body;
}

int numberOf(const QByteArray& body) { return int(qFromBigEndian<quint32>(body.constData())); }

void SimulatedServer::reply(quint16 cmd, quint32 number, const QByteArray& body) {
  QByteArray packet = Messagex::messageWithCMD(cmd, quint16(Messagex::kSize + body.size())).toData() + body;
  Messagex::stamp(packet, number, sessionId);
  send(packet);
}

void SimulatedServer::answerLogin(quint32 loginId) {
  if (sessionId == 0 || loginId != loginId_) {
    ++logins;
    loginId_ = loginId;
    sessionId = 0x01020300u + quint32(logins);
    numbers_.clear();
    joiner_.clear();
    pushing_.clear();
    pushed_ = 1;
  }
  QByteArray body(12, '\0');
  qToBigEndian(answerToLogin, body.data());
  reply(4, 1, body + securityCode.toLatin1().leftJustified(36, '\0'));
}

void SimulatedServer::receive(const QByteArray& datagram) {
  if (isDown) return;
  const Messagex header = *Messagex::fastParseWithData(datagram);
  if (header.mCmd == 3) return answerLogin(qFromBigEndian<quint32>(datagram.constData() + 12));
  const bool isAcknowledgement = header.mCmd == 0 || header.mCmd == 208;
  if (header.mSessionID != sessionId) {
    if (isAcknowledgement || !tellsStrangers) return;
    const quint32 own = std::exchange(sessionId, header.mSessionID);
    reply(110, 0x7fffffff);
    sessionId = own;
    return;
  }
  const quint32 number = header.mSeqNum ^ Messagex::maskOfSecurityCode(securityCode);
  if (isAcknowledgement) {
    if (!pushing_.isEmpty() && number == pushed_) {
      pushing_.removeFirst();
      pushNext();
    }
    return;
  }
  if (!acknowledges) return;
  reply(0, number);
  if (!numbers_.add(number) || header.mCmd == 7) return;
  QByteArray plain = datagram;
  Messagex::stamp(plain, number, sessionId);
  if (joiner_.add(plain) == FragmentJoiner::State::whole) received.append(joiner_.takePacket().mid(12));
}

void SimulatedServer::push(quint16 cmd, const QByteArray& body) {
  const bool wasIdle = pushing_.isEmpty();
  pushing_.append(fragments::cut(cmd, body));
  if (wasIdle) pushNext();
}

void SimulatedServer::pushNext() {
  if (pushing_.isEmpty()) return;
  ++pushed_;
  pushes_ = 0;
  pushAt_ = Clock::shared().uptime();
  tick();
}

void SimulatedServer::tick() {
  if (pushing_.isEmpty() || Clock::shared().uptime() < pushAt_) return;
  Messagex::stamp(pushing_.first(), pushed_, sessionId);
  pushAt_ = Clock::shared().uptime() + session_timing::kAcknowledgement;
  if (!isDown) send(pushing_.first());
}

void SimulatedServer::restart() {
  sessionId = 0;
  pushing_.clear();
}

SimulatedSession::SimulatedSession(SimulatedNetwork network) : network(network) {
  engine.setCommands(CommandTable::imServer());
  server.send = [this](const QByteArray& datagram) {
    carry(datagram, [this](const QByteArray& arrived) { engine.receive(arrived); });
  };
}

void SimulatedSession::logInAndWait() {
  logIn();
  runUntil([this] { return engine.state() == 3; });
}

void SimulatedSession::addRequest(int number, int size, quint16 cmd) {
  OutgoingPacket packet;
  packet.cmd = cmd;
  packet.pieces = fragments::cut(cmd, bodyOf(number, size));
  packet.succ = [this, number](auto&) { ++successes[number]; };
  packet.fail = [this, number] { ++failures[number]; };
  engine.add(std::move(packet));
}

void SimulatedSession::send(const QByteArray& datagram) {
  sent.append(datagram);
  carry(datagram, [this](const QByteArray& arrived) { server.receive(arrived); });
}

void SimulatedSession::carry(const QByteArray& datagram,
                             const std::function<void(const QByteArray&)>& deliver) {
  std::uniform_real_distribution<double> chance(0, 1);
  const int copies = chance(random_) < network.loss ? 0 : chance(random_) < network.doubling ? 2 : 1;
  for (int copy = 0; copy < copies; ++copy) {
    later(network.delay + network.jitter * chance(random_), [deliver, datagram] { deliver(datagram); });
  }
}

void SimulatedSession::acknowledged(OutgoingPacket packet, const QByteArray&) {
  if (packet.succ) packet.succ(nullptr);
}

void SimulatedSession::failed(OutgoingPacket packet) {
  failedCommands.append(packet.cmd);
  if (packet.hasLeft) doubtfulCommands.append(packet.cmd);
  if (packet.fail) packet.fail();
}

std::optional<quint32> SimulatedSession::loginAnswered(const QByteArray& packet) {
  const bool isAccepted = qFromBigEndian<quint32>(packet.constData() + 12) == 1;
  later(0, [this, decision = engine.decision(), isAccepted] { engine.finishLogin(decision, isAccepted); });
  return Messagex::maskOfSecurityCode(QString::fromLatin1(packet.mid(24).constData()));
}

void SimulatedSession::logIn() {
  engine.beginLogin();
  OutgoingPacket login;
  login.cmd = 3;
  login.pieces = {Messagex::messageWithCMD(3, 16).toData() + QByteArray(4, '\0')};
  qToBigEndian(++loginId_, login.pieces.first().data() + 12);
  engine.add(std::move(login));
}

void SimulatedSession::logInFailed(int count) {
  loginFailures.append(count);
  logIn();
}

void SimulatedSession::later(double seconds, std::function<void()> event) {
  events_.emplace(clock.uptime() + seconds, std::move(event));
}

double SimulatedSession::nextEvent() const {
  const double event = events_.empty() ? ReconnectWatcher::kNever : events_.begin()->first;
  return std::min({event, engine.deadline(), server.deadline()});
}

void SimulatedSession::step() {
  constexpr double kGrain = 1e-9;  // so that rounding never stops the clock just before an event
  clock.advance(std::max(0.0, nextEvent() - clock.uptime()) + kGrain);
  while (!events_.empty() && events_.begin()->first <= clock.uptime()) {
    const auto event = std::move(events_.begin()->second);
    events_.erase(events_.begin());
    event();
  }
  server.tick();
  engine.tick();
}

void SimulatedSession::run(double seconds) {
  const double end = clock.uptime() + seconds;
  while (nextEvent() <= end) step();
  clock.advance(std::max(0.0, end - clock.uptime()));
}

void SimulatedSession::runUntil(const std::function<bool()>& isDone, double seconds) {
  const double end = clock.uptime() + seconds;
  while (!isDone() && nextEvent() <= end) step();
}
