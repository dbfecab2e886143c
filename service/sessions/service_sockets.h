#pragma once

#include "service/loopback_service.h"

#include <memory>
#include <vector>

class QTcpServer;
class QUdpSocket;

// The ports of a service on this machine: real sockets, for clients in other processes.
class ServiceSockets {
 public:
  explicit ServiceSockets(LoopbackService& service);
  ~ServiceSockets();

  // 0, or the first port that was taken.
  quint16 takenPort() const { return takenPort_; }

 private:
  std::vector<std::unique_ptr<QUdpSocket>> sockets_;
  std::vector<std::unique_ptr<QTcpServer>> listeners_;
  quint16 takenPort_ = 0;
};
