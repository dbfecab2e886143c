#pragma once

#include "protocol/session/network/datagram_network.h"

// The system's own UDP sockets.
class UdpNetwork final : public DatagramNetwork {
 public:
  std::unique_ptr<DatagramSocket> connect(const QString& host, quint16 port, SessionThread& thread,
                                          DatagramSocket::Receiver receiver) override;
};
