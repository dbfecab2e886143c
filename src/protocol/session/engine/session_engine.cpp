#include "protocol/session/engine/session_engine.h"

#include "platform/base/log.h"
#include "protocol/codec/commands.h"
#include "protocol/codec/records/message_none_sid.h"
#include "protocol/session/engine/session_timing.h"

#include <algorithm>
#include <QtEndian>

using namespace session_state;
using namespace session_timing;

namespace {

// Chat messages and files are acknowledged in the long form, which has room for a message id.
bool wantsLongAcknowledgement(quint16 cmd) {
  static constexpr quint16 cmds[] = {command::kBroadcast,
                                     command::kChatAdd,
                                     command::kChatExit,
                                     command::kFile,
                                     command::kFileToChat,
                                     command::kMessage,
                                     198};  // of which nothing else is known
  return std::find(std::begin(cmds), std::end(cmds), cmd) != std::end(cmds);
}

}  // namespace

void SessionEngine::setState(int state) {
  const bool wasRunning = isRunning();
  state_ = state;
  ++decision_;
  if (wasRunning && !isRunning()) {
    takeBack();
    dropWaiting(Kind::kHeartbeat);
    for (OutgoingPacket& packet : list_) packet.waitingSince = now();
    if (!list_.empty() && list_.front().kind == Kind::kRequest && list_.front().hasLeft &&
        commands_.wouldDoTwice(list_.front().cmd)) {
      fail(takeFirst());
    }
  } else if (!wasRunning && isRunning()) {
    heartbeatAt_ = now() + kHeartbeat;
  }
  watcher_.stateChanged(state, now());
  host_.stateChanged(state);
  sendNext();
}

void SessionEngine::setKind(OutgoingPacket& packet) const {
  if (packet.cmd == commands_.login) packet.kind = Kind::kLogin;
  if (packet.cmd == commands_.logoutRequest) packet.kind = Kind::kLogout;
}

OutgoingPacket SessionEngine::heartbeat() const {
  OutgoingPacket packet;
  packet.cmd = quint16(commands_.heartbeat);
  packet.kind = Kind::kHeartbeat;
  packet.pieces = {Messagex::messageWithCMD(packet.cmd, Messagex::kSize).toData()};
  return packet;
}

void SessionEngine::add(OutgoingPacket packet) {
  setKind(packet);
  if (waits()) packet.waitingSince = now();
  if (packet.kind == Kind::kLogin) {
    takeBack();
    dropWaiting(Kind::kLogin);
    list_.push_front(std::move(packet));
  } else {
    list_.push_back(std::move(packet));
  }
  sendNext();
}

void SessionEngine::refuse(OutgoingPacket packet) {
  setKind(packet);
  const bool isLogin = packet.kind == Kind::kLogin;
  host_.failed(std::move(packet));
  if (isLogin) loginFailed();
}

void SessionEngine::loginFailed() {
  setState(kNotConnected);
  startWatcher();
}

void SessionEngine::clear() {
  isInFlight_ = false;
  std::deque<OutgoingPacket> dropped = std::exchange(list_, {});
  const bool wasLoggingIn = !dropped.empty() && dropped.front().kind == Kind::kLogin;
  for (OutgoingPacket& packet : dropped) {
    // A logout that was not sent must not look like one that failed: that would end the session again.
    if (packet.kind == Kind::kRequest) host_.failed(std::move(packet));
  }
  // Nobody answers that login any more, and only a session that is down is brought up again. One that was
  // stopped stays at rest.
  if (wasLoggingIn && isSending_ && state_ == kConnecting) setState(kNotConnected);
}

void SessionEngine::takeBack() {
  isInFlight_ = false;
  if (!list_.empty()) list_.front().piece = 0;
}

void SessionEngine::dropCurrent() {
  if (!isInFlight_) return;
  const bool wasLogin = isLoggingIn();
  fail(takeFirst());
  if (wasLogin) return loginFailed();
  sendNext();
}

void SessionEngine::sendWaitingLogout() {
  if (waits()) return;
  const auto logout = std::ranges::find(list_, Kind::kLogout, &OutgoingPacket::kind);
  if (logout == list_.end() || (isInFlight_ && logout == list_.begin())) return;
  Messagex::stamp(logout->pieces.first(), ++seqNum_, sessionId_, mask_);
  host_.send(logout->pieces.first());
}

void SessionEngine::stopSending() {
  sendWaitingLogout();
  isSending_ = false;
  takeBack();
  const bool isLeaving =
      std::any_of(list_.begin(), list_.end(), [](auto& packet) { return packet.kind == Kind::kLogout; });
  dropWaiting(Kind::kLogout);
  dropWaiting(Kind::kHeartbeat);
  for (OutgoingPacket& packet : list_) packet.waitingSince = now();
  // Whether the server has heard the logout or not, this session is over.
  if (isLeaving && isRunning()) setState(kNotConnected);
}

void SessionEngine::startSending() {
  isSending_ = true;
  sendNext();
}

void SessionEngine::sendNext() {
  if (isInFlight_ || !isSending_ || list_.empty()) return;
  const Kind kind = list_.front().kind;
  if (kind == Kind::kLogin) {
    resetSeqAndSession();
  } else if (!isRunning()) {
    return;
  } else if (kind == Kind::kRequest && !commands_.tellsStrangers() && now() > heardAt_ + kAcknowledgement) {
    // In a session that the server has silently forgotten the request would be lost. So the session shows
    // first that it still stands; in the next one the request leaves for the first time.
    list_.push_front(heartbeat());
  }
  sendPiece();
}

void SessionEngine::sendPiece() {
  OutgoingPacket& packet = list_.front();
  QByteArray& piece = packet.pieces[packet.piece];
  // A login speaks for no session yet; its header stays as its builder made it.
  if (packet.kind != Kind::kLogin) Messagex::stamp(piece, ++seqNum_, sessionId_, mask_);
  hadLeft_ = packet.hasLeft;
  if (packet.piece + 1 == packet.pieces.size()) packet.hasLeft = true;
  isInFlight_ = true;
  isHeard_ = false;
  sends_ = 1;
  resendAt_ = now() + kAcknowledgement;
  host_.send(piece);
}

OutgoingPacket SessionEngine::takeFirst() {
  OutgoingPacket packet = std::move(list_.front());
  list_.pop_front();
  isInFlight_ = false;
  return packet;
}

void SessionEngine::fail(OutgoingPacket packet) {
  if (packet.kind != Kind::kHeartbeat) host_.failed(std::move(packet));
}

void SessionEngine::giveUp() {
  const bool isLost = !isHeard_;
  const bool wasLogin = isLoggingIn();
  fail(takeFirst());
  if (wasLogin) return loginFailed();
  ++seqNum_;  // the gap tells the server to drop what it has of the packet
  if (isLost) return lose();
  sendNext();
}

void SessionEngine::lose() {
  if (!isRunning()) return;
  setState(kNotConnected);
  startWatcher();
}

void SessionEngine::dropWaiting(Kind kind) {
  std::erase_if(list_, [kind](const OutgoingPacket& packet) { return packet.kind == kind; });
}

void SessionEngine::beginLogin() {
  isSending_ = true;
  takeBack();
  dropWaiting(Kind::kLogin);
  dropWaiting(Kind::kLogout);
  didLogOut_ = false;
  isLoginAnswered_ = false;
  setState(kConnecting);
}

void SessionEngine::expectLogin() {
  // A near server may have answered before anybody asks.
  const bool hasLogin = isLoginAnswered_ || (!list_.empty() && list_.front().kind == Kind::kLogin);
  if (state_ == kConnecting && !hasLogin) loginFailed();
}

void SessionEngine::finishLogin(int decision, bool isAccepted) {
  if (decision == decision_) setState(isAccepted ? kConnected : kNotConnected);
}

void SessionEngine::resetSeqAndSession() {
  seqNum_ = 0;
  mask_ = 0;
  sessionId_ = 0;
  isAskedToLogIn_ = false;
  receivedNumbers_.clear();
  joiner_.clear();
  host_.sessionChanged(0);
}

void SessionEngine::receive(const QByteArray& datagram) {
  const std::optional<Messagex> header = Messagex::fastParseWithData(datagram);
  if (!header || header->mLen != datagram.size()) return;
  if (header->mCmd >= commands_.highest) {
    if (sessionId_ != 0 && header->mSessionID == sessionId_)
      logInfo(QString("Command %1 is beyond those that this client knows").arg(header->mCmd));
    return;
  }
  if (header->mCmd == commands_.loginResult) return receiveLoginResult(datagram, *header);
  if (sessionId_ == 0) return;
  if (commands_.serverAsksForLogin && header->mCmd == commands_.login) {
    // It has begun to count anew. One login answers all that it asks meanwhile.
    acknowledge(*header);
    if (!std::exchange(isAskedToLogIn_, true)) deliver(datagram, header->mCmd);
    return;
  }
  if (header->mSessionID != sessionId_) return;
  heardAt_ = now();

  if (header->mCmd == commands_.acknowledgement || header->mCmd == commands_.acknowledgementWithId) {
    if (isInFlight_ && !isLoggingIn() && header->mSeqNum == seqNum_) return pieceAcknowledged(datagram);
    return heard();
  }
  heard();
  acknowledge(*header);
  if (!receivedNumbers_.add(header->mSeqNum)) return;
  switch (joiner_.add(datagram)) {
    case FragmentJoiner::State::whole:
      return deliver(joiner_.takePacket(), header->mCmd);
    case FragmentJoiner::State::waiting:
      return;
    case FragmentJoiner::State::tooLong:
      return lose();
  }
}

// Any sign of life answers a heartbeat.
void SessionEngine::heard() {
  isHeard_ = true;
  if (!isInFlight_ || list_.front().kind != Kind::kHeartbeat) return;
  takeFirst();
  sendNext();
}

void SessionEngine::pieceAcknowledged(const QByteArray& acknowledgement) {
  OutgoingPacket& first = list_.front();
  isInFlight_ = false;
  if (++first.piece < first.pieces.size()) return sendPiece();
  OutgoingPacket packet = takeFirst();
  if (packet.kind == Kind::kLogout) {
    didLogOut_ = true;
    setState(kNotConnected);
  }
  sendNext();
  if (packet.kind != Kind::kHeartbeat) host_.acknowledged(std::move(packet), acknowledgement);
}

void SessionEngine::receiveLoginResult(const QByteArray& datagram, const Messagex& header) {
  if (isLoggingIn()) {
    ++decision_;
    const std::optional<quint32> mask = host_.loginAnswered(datagram);
    if (!mask) return;
    takeFirst();
    isLoginAnswered_ = true;
    heardAt_ = now();
    sessionId_ = header.mSessionID;
    mask_ = *mask;
    host_.sessionChanged(sessionId_);
    acknowledge(header);
    receivedNumbers_.add(header.mSeqNum);
    sendNext();
  } else if (header.mSessionID == sessionId_ && sessionId_ != 0) {
    acknowledge(header);  // the first acknowledgement was lost
  }
}

void SessionEngine::acknowledge(const Messagex& received) {
  MessageNoneSid answer;  // its ids stay 0
  const bool isLong = wantsLongAcknowledgement(received.mCmd);
  const int cmd = isLong && commands_.acknowledgementWithId >= 0 ? commands_.acknowledgementWithId
                                                                 : commands_.acknowledgement;
  answer.mMessage = Messagex::messageWithCMD(quint16(cmd), isLong ? 24 : Messagex::kSize);
  QByteArray packet = isLong ? answer.toData() : answer.mMessage.toData();
  Messagex::stamp(packet, received.mSeqNum, sessionId_, mask_);
  host_.send(packet);
}

// With some codes the server says something else.
bool SessionEngine::endsSession(const QByteArray& logout) const {
  if (logout.size() < Messagex::kSize + 4) return true;
  return !commands_.logoutsThatStay.contains(qFromBigEndian<quint32>(logout.constData() + Messagex::kSize));
}

void SessionEngine::deliver(const QByteArray& packet, quint16 cmd) {
  if (cmd == commands_.logout && endsSession(packet)) {
    const bool isAnswer = didLogOut_ || (isInFlight_ && list_.front().kind == Kind::kLogout);
    const bool logsInAgain = commands_.reconnectsAfterLogout && isRunning() && !isAnswer;
    setState(kNotConnected);
    if (logsInAgain) startWatcher();
  }
  host_.received(packet);
  if (cmd != commands_.forcedLogin) return;
  // The server knows nothing of the session, so it has not taken what it answers. It may have in an earlier
  // one.
  if (isInFlight_ && sends_ == 1) list_.front().hasLeft = hadLeft_;
  lose();
}

void SessionEngine::startWatcher() {
  if (!isRunning()) watcher_.start(now());
}

void SessionEngine::hurry() {
  startWatcher();
  watcher_.hurry();
  heartbeatAt_ = now();
}

void SessionEngine::tick() {
  if (isInFlight_ && now() >= resendAt_) {
    if (sends_ < kSends) {
      ++sends_;
      resendAt_ = now() + kAcknowledgement;
      host_.send(list_.front().pieces[list_.front().piece]);
    } else {
      giveUp();
    }
  }
  if (isRunning() && now() >= heartbeatAt_) {
    heartbeatAt_ = now() + kHeartbeat;
    if (list_.empty() && isSending_) add(heartbeat());
  }
  while (now() >= waitingDeadline()) {
    auto oldest = std::find_if(list_.begin(), list_.end(),
                               [](const OutgoingPacket& packet) { return packet.kind != Kind::kLogin; });
    OutgoingPacket packet = std::move(*oldest);
    list_.erase(oldest);
    fail(std::move(packet));
  }
  if (now() >= watcher_.deadline() && host_.hasNetwork()) {
    if (!host_.mayLogIn()) return stopWatcher();
    const int failures = watcher_.nextAttempt(now());
    if (failures == 0) {
      host_.logIn();
    } else {
      host_.logInFailed(failures);
    }
  }
}

double SessionEngine::deadline() const {
  double next = waitingDeadline();
  if (isInFlight_) next = std::min(next, resendAt_);
  if (isRunning()) next = std::min(next, heartbeatAt_);
  // Without network the watcher waits for its return, which brings another tick.
  if (host_.hasNetwork()) next = std::min(next, watcher_.deadline());
  return next;
}

// Requests join the list in the order of their times, so the first one that waits is the oldest.
double SessionEngine::waitingDeadline() const {
  if (!waits()) return ReconnectWatcher::kNever;
  auto oldest = std::find_if(list_.begin(), list_.end(),
                             [](const OutgoingPacket& packet) { return packet.kind != Kind::kLogin; });
  return oldest == list_.end() ? ReconnectWatcher::kNever : oldest->waitingSince + kWaitForSession;
}
