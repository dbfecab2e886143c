#pragma once

#include "protocol/session/network/datagram_network.h"
#include "service/loopback_service.h"
#include "transfer/engine/stream_network.h"

#include <set>

// Connects the sessions of this process with a LoopbackService, without sockets and by the program's clock. A
// test decides what happens to each datagram. Files and pictures travel through it too: a transfer has ended
// when the clock has settled.
//
//   ManualClock clock;
//   LoopbackService service;
//   LoopbackNetwork network(service);
//   network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{}; };  // lost
class LoopbackNetwork final : public DatagramNetwork, public StreamNetwork {
 public:
  // After how many seconds each copy of a datagram arrives: {} is a lost one, {0, 0} a doubled one, {3} a
  // late one.
  using Copies = QList<double>;
  using Fate = std::function<Copies(bool isFromClient, const QByteArray& datagram)>;

  explicit LoopbackNetwork(LoopbackService& service);
  ~LoopbackNetwork() override;

  Fate fate;
  std::set<quint16> away;  // the ports of servers that can't be reached
  // Loses and doubles that share of all datagrams, and delays each by up to so many seconds. The same seed,
  // the same weather.
  static Fate badWeather(double loss, double doubling = 0, double delay = 0, quint32 seed = 1);

  std::unique_ptr<DatagramSocket> connect(const QString& host, quint16 port, SessionThread& thread,
                                          DatagramSocket::Receiver receiver) override;

 private:
  class Socket;
  std::shared_ptr<ByteStream> newStream() override;
  void carry(bool isFromClient, const QByteArray& datagram, const std::function<void()>& deliver) const;

  LoopbackService& service_;
};
