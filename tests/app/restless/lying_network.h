#pragma once

#include "service/sessions/loopback_network.h"

// For as long as it exists, what the service sends arrives damaged now and then: datagrams, and the answers
// of the servers for files and people's pictures. It holds for the connections that are made meanwhile.
class LyingNetwork final : public DatagramNetwork, public StreamNetwork {
 public:
  LyingNetwork(LoopbackService& service, LoopbackNetwork& honest);
  ~LyingNetwork() override;

  int lies() const;

  std::unique_ptr<DatagramSocket> connect(const QString& host, quint16 port, SessionThread& thread,
                                          DatagramSocket::Receiver receiver) override;

 private:
  struct Liar;
  class Stream;
  std::shared_ptr<ByteStream> newStream() override;

  LoopbackService& service_;
  LoopbackNetwork& honest_;
  const std::shared_ptr<Liar> liar_;
};
