#pragma once

#include "protocol/codec/fragments.h"
#include "protocol/session/engine/command_table.h"
#include "protocol/session/engine/number_memory.h"
#include "protocol/session/engine/outgoing_packet.h"
#include "protocol/session/engine/session_state.h"
#include "protocol/session/reconnect_watcher.h"

#include <deque>
#include <optional>

// One session with one server over datagrams that may be lost, doubled or late: one packet in flight at a
// time, sent again until it is acknowledged; each received packet acknowledged at once and passed on once.
// Logs in again when the session is lost.
//
// It has no thread and does nothing by itself: its owner runs one step at a time, hands in datagrams and
// calls tick() at the deadline.
class SessionEngine {
 public:
  class Host {
   public:
    // Seconds since some fixed moment, by a clock that never goes back.
    virtual double uptime() const = 0;
    virtual void send(const QByteArray& datagram) = 0;
    // Also for a state that was set again.
    virtual void stateChanged(int state) = 0;
    virtual void sessionChanged(quint32 sessionId) = 0;
    // How a packet ended: exactly one of the two for each, but for heartbeats and dropped logins.
    virtual void acknowledged(OutgoingPacket packet, const QByteArray& acknowledgement) = 0;
    virtual void failed(OutgoingPacket packet) = 0;
    // A login was answered; the host decides with finishLogin(). Gives the mask of the session's numbers, or
    // nothing when the answer can't be read.
    virtual std::optional<quint32> loginAnswered(const QByteArray& packet) = 0;
    // A whole packet with the header of its first piece.
    virtual void received(const QByteArray& packet) = 0;
    // Automatic logins: whether one may be tried now, the try itself, the report that so many have failed.
    virtual bool hasNetwork() = 0;
    virtual bool mayLogIn() = 0;
    virtual void logIn() = 0;
    virtual void logInFailed(int count) = 0;

   protected:
    ~Host() = default;
  };

  explicit SessionEngine(Host& host) : host_(host) {}

  void setCommands(const CommandTable& commands) { commands_ = commands; }

  int state() const { return state_; }
  void setState(int state);

  // Sending.
  void add(OutgoingPacket packet);
  // Fails the packet at once.
  void refuse(OutgoingPacket packet);
  void clear();
  void takeBack();
  void dropCurrent();
  void stopSending();
  void startSending();
  // Before the session is ended here: a logout that still waits for its turn leaves, and nobody waits for its
  // acknowledgement.
  void sendWaitingLogout();
  // Sends what is due to go out, when nothing is in flight.
  void sendNext();
  // False while the server is still to acknowledge something. In a session that is down nothing goes on.
  bool isAtRest() const { return list_.empty() || !isRunning(); }

  // A login begins: the old session ends, its requests wait for the new one.
  void beginLogin();
  // The login packet should be in the list by now.
  void expectLogin();
  // Which answered login is to be decided; anything that happens to the session meanwhile outdates it.
  int decision() const { return decision_; }
  void finishLogin(int decision, bool isAccepted);
  void resetSeqAndSession();

  void receive(const QByteArray& datagram);

  void startWatcher();
  void stopWatcher() { watcher_.stop(); }
  // The next automatic login is due at once, or the next heartbeat where the session is up.
  void hurry();

  // Does what is due. deadline() tells when that is next, by the host's clock.
  void tick();
  double deadline() const;

 private:
  using Kind = OutgoingPacket::Kind;

  double now() const { return host_.uptime(); }
  bool isRunning() const { return state_ >= session_state::kReceiving; }
  // Nothing leaves now, and what stands in the list fails when that lasts.
  bool waits() const { return !isRunning() || !isSending_; }
  bool isLoggingIn() const { return isInFlight_ && list_.front().kind == Kind::kLogin; }
  OutgoingPacket takeFirst();
  void setKind(OutgoingPacket& packet) const;
  OutgoingPacket heartbeat() const;
  void fail(OutgoingPacket packet);
  void sendPiece();
  void giveUp();
  void loginFailed();
  void lose();
  void heard();
  void pieceAcknowledged(const QByteArray& acknowledgement);
  void receiveLoginResult(const QByteArray& datagram, const Messagex& header);
  void acknowledge(const Messagex& received);
  bool endsSession(const QByteArray& logout) const;
  void deliver(const QByteArray& packet, quint16 cmd);
  void dropWaiting(Kind kind);
  double waitingDeadline() const;

  Host& host_;
  CommandTable commands_;
  int state_ = session_state::kNotConnected;
  int decision_ = 0;
  bool isLoginAnswered_ = false;  // the latest one; its answer may still have to be judged

  // The session as the server knows it.
  quint32 sessionId_ = 0;
  quint32 mask_ = 0;
  quint32 seqNum_ = 0;  // the last one given out
  NumberMemory receivedNumbers_;
  FragmentJoiner joiner_;

  std::deque<OutgoingPacket> list_;
  bool isSending_ = true;
  // The first packet's current piece is on its way.
  bool isInFlight_ = false;
  int sends_ = 0;
  bool hadLeft_ = false;  // all of the packet, before the first of these
  double resendAt_ = 0;
  bool isHeard_ = false;  // since its first send

  double heardAt_ = 0;
  bool isAskedToLogIn_ = false;  // by a server that has forgotten the session

  double heartbeatAt_ = 0;
  bool didLogOut_ = false;
  ReconnectWatcher watcher_;
};
