#pragma once

#include "platform/base/manual_clock.h"
#include "protocol/codec/records/bare_header.h"
#include "protocol/session/engine/session_engine.h"

#include <map>
#include <random>

// What a server of this kind does, as far as one session can tell: numbers, acknowledgements, one packet in
// flight.
class SimulatedServer {
 public:
  std::function<void(const QByteArray&)> send;  // to the client
  QString securityCode;
  quint32 answerToLogin = 1;
  bool isDown = false;
  bool acknowledges = true;
  bool tellsStrangers = true;  // that it knows nothing of their session

  QList<QByteArray> received;  // bodies, in the order in which they were complete
  int logins = 0;              // without repeated ones
  quint32 sessionId = 0;

  void receive(const QByteArray& datagram);
  void push(quint16 cmd, const QByteArray& body);
  // Everything that it knew of its sessions is gone.
  void restart();

  double deadline() const { return pushing_.isEmpty() ? ReconnectWatcher::kNever : pushAt_; }
  void tick();

 private:
  void answerLogin(quint32 loginId);
  void reply(quint16 cmd, quint32 number, const QByteArray& body = {});
  void pushNext();

  quint32 loginId_ = 0;
  NumberMemory numbers_;
  FragmentJoiner joiner_;
  QList<QByteArray> pushing_;
  quint32 pushed_ = 1;
  double pushAt_ = 0;
  int pushes_ = 0;
};

struct SimulatedNetwork {
  double loss = 0;
  double doubling = 0;
  double delay = 0.01;  // each way
  double jitter = 0;    // at most so much more, so that later packets may overtake
};

// An engine and its server in simulated time, on a network that loses, doubles and delays what it carries.
class SimulatedSession final : public SessionEngine::Host {
 public:
  explicit SimulatedSession(SimulatedNetwork network = {});

  // Logs in and waits for the answer.
  void logInAndWait();
  void addRequest(int number, int size = 4, quint16 cmd = 74);
  // Runs until nothing is left to do before `seconds` have passed.
  void run(double seconds);
  void runUntil(const std::function<bool()>& isDone, double seconds = 1e7);

  ManualClock clock;
  SimulatedNetwork network;
  SimulatedServer server;
  SessionEngine engine{*this};
  bool isOnline = true;  // what the client knows of the network
  bool mayConnect = true;

  // What the engine said.
  QList<int> states;
  std::map<int, int> successes;  // by request number: how often
  std::map<int, int> failures;
  QList<QByteArray> records;  // bodies of whole received packets
  QList<quint16> failedCommands;
  QList<quint16> doubtfulCommands;  // failed, but the server may have them
  QList<int> loginFailures;
  QList<QByteArray> sent;

  double uptime() const override { return clock.uptime(); }
  void send(const QByteArray& datagram) override;
  void stateChanged(int state) override { states.append(state); }
  void sessionChanged(quint32) override {}
  void acknowledged(OutgoingPacket packet, const QByteArray&) override;
  void failed(OutgoingPacket packet) override;
  std::optional<quint32> loginAnswered(const QByteArray& packet) override;
  void received(const QByteArray& packet) override { records.append(packet.mid(Messagex::kSize)); }
  bool hasNetwork() override { return isOnline; }
  bool mayLogIn() override { return mayConnect; }
  void logIn() override;
  void logInFailed(int count) override;

 private:
  void carry(const QByteArray& datagram, const std::function<void(const QByteArray&)>& deliver);
  void later(double seconds, std::function<void()> event);
  double nextEvent() const;
  void step();

  std::mt19937 random_{20260101};
  quint32 loginId_ = 0;
  std::multimap<double, std::function<void()>> events_;
};

QByteArray bodyOf(int number, int size);
int numberOf(const QByteArray& body);
