#pragma once

#include "platform/base/signal.h"
#include "platform/base/timer.h"
#include "protocol/session/engine/recv_list.h"
#include "protocol/session/engine/session_engine.h"
#include "protocol/session/engine/session_thread.h"
#include "protocol/session/network/datagram_network.h"
#include "protocol/session/session_user.h"

#include <atomic>
#include <optional>

class SessionContext;

// Gives the engine of a session its thread, a socket and an alarm, and carries what it says to the context's
// delegates and services.
class SessionRunner final : private SessionEngine::Host {
 public:
  explicit SessionRunner(SessionContext& context);
  static SessionRunner& of(SessionContext& context);

  // Runs a step of the engine: at once when nothing else is going on, else in its turn.
  template <class Step>
  void perform(Step step) {
    if (!thread_.performNow([&] { run(step); })) performLater(std::move(step));
  }
  void performLater(Queue::Block step);
  void performAndWait(const Queue::Block& step);
  // Waits until the server has acknowledged everything, so many seconds at most.
  void finish(double seconds);

  // Any thread. Encodes the record, which belongs to the session from now on.
  OutgoingPacket packet(const SendList::Record& record, SendList::SuccessBlock succ,
                        SendList::FailureBlock fail) const;
  bool hasNetwork() override;

  // The rest only in a step.
  SessionEngine& engine() { return engine_; }
  void logIn(const SessionUserPtr& user, bool clearSendList);
  void askDelegates(const SendList::Record& loginResult);
  void closeSocket();

 private:
  double uptime() const override;
  void send(const QByteArray& datagram) override;
  void stateChanged(int state) override;
  void sessionChanged(quint32 sessionId) override;
  void acknowledged(OutgoingPacket packet, const QByteArray& acknowledgement) override;
  void failed(OutgoingPacket packet) override;
  std::optional<quint32> loginAnswered(const QByteArray& packet) override;
  void received(const QByteArray& packet) override;
  bool mayLogIn() override;
  void logIn() override;
  void logInFailed(int count) override;

  template <class Step>
  void run(Step& step) {
    step();
    endStep();
  }
  void endStep();
  void setAlarm();
  SendList::Record acknowledgementRecord(quint16 cmd, const QByteArray& packet) const;

  SessionContext& context_;
  SessionEngine engine_{*this};
  std::unique_ptr<DatagramSocket> socket_;
  SessionUserPtr user_;
  std::optional<Signal> atRest_;  // for whoever waits for that
  std::atomic<int> logins_{0};
  Timer alarm_;
  double alarmAt_ = 0;
  SessionThread thread_;
};
