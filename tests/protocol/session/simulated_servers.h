#pragma once

#include "platform/base/main_queue.h"
#include "protocol/session/network/datagram_network.h"
#include "protocol/session/simulated_session.h"

// Connects sessions with simulated servers, one for each port, by the program's simulated time. The servers
// live on the main queue.
class SimulatedServers final : public DatagramNetwork {
 public:
  SimulatedServers() { install(this); }
  ~SimulatedServers() override { install(nullptr); }

  // What arrives at a port; whoever answers gets the way back.
  using Answer = std::function<void(const QByteArray&)>;
  std::map<quint16, std::function<void(const QByteArray& datagram, const Answer& answer)>> ports;
  int connections = 0;

  // Lets the server speak at this port.
  void add(quint16 port, SimulatedServer& server) {
    ports[port] = [&server](const QByteArray& datagram, const Answer& answer) {
      server.send = answer;
      server.receive(datagram);
    };
  }

  std::unique_ptr<DatagramSocket> connect(const QString&, quint16 port, SessionThread& thread,
                                          DatagramSocket::Receiver receiver) override {
    ++connections;
    return std::make_unique<Socket>(*this, port, thread, std::move(receiver));
  }

 private:
  class Socket final : public DatagramSocket {
   public:
    Socket(SimulatedServers& servers, quint16 port, SessionThread& thread, Receiver receiver)
        : servers_(servers), port_(port), thread_(thread), receiver_(std::make_shared<Receiver>(receiver)) {}

    void send(const QByteArray& datagram) override {
      const Answer answer = [&thread = thread_,
                             receiver = std::weak_ptr(receiver_)](const QByteArray& bytes) {
        thread.async([receiver, bytes] {
          if (auto alive = receiver.lock()) (*alive)(bytes);
        });
      };
      runOnMain([port = port_, &servers = servers_, datagram, answer] {
        if (servers.ports.contains(port)) servers.ports[port](datagram, answer);
      });
    }

   private:
    SimulatedServers& servers_;
    const quint16 port_;
    SessionThread& thread_;
    const std::shared_ptr<Receiver> receiver_;
  };
};
