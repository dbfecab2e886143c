#include "service/sessions/loopback_network.h"

#include "service/streams/memory_stream.h"

#include <random>

// Datagrams cross from the session's thread to the main queue and back.
class LoopbackNetwork::Socket final : public DatagramSocket {
 public:
  Socket(LoopbackNetwork& network, quint16 port, SessionThread& thread, Receiver receiver)
      : network_(network),
        port_(port),
        answer_([&network, port, &thread, receiver = std::weak_ptr(receiver_)](const QByteArray& datagram) {
          if (network.away.contains(port)) return;
          network.carry(false, datagram, [&thread, receiver, datagram] {
            thread.async([receiver, datagram] {
              if (const auto alive = receiver.lock()) (*alive)(datagram);
            });
          });
        }) {
    *receiver_ = std::move(receiver);
  }

  void send(const QByteArray& datagram) override {
    runOnMain([&network = network_, port = port_, answer = answer_, datagram] {
      if (network.away.contains(port)) return;
      network.carry(true, datagram,
                    [&network, port, answer, datagram] { network.service_.receive(port, datagram, answer); });
    });
  }

 private:
  LoopbackNetwork& network_;
  const quint16 port_;
  const std::shared_ptr<Receiver> receiver_ = std::make_shared<Receiver>();
  const Answer answer_;
};

LoopbackNetwork::LoopbackNetwork(LoopbackService& service) : service_(service) {
  DatagramNetwork::install(this);
  StreamNetwork::install(this);
}

LoopbackNetwork::~LoopbackNetwork() {
  DatagramNetwork::install(nullptr);
  StreamNetwork::install(nullptr);
}

std::shared_ptr<ByteStream> LoopbackNetwork::newStream() {
  return std::make_shared<MemoryStream>(
      [&service = service_](quint16 port, std::shared_ptr<ByteStream> farEnd) {
        StreamServer* server = service.streamServerAt(port);
        if (server) server->accept(std::move(farEnd));
        return server != nullptr;
      });
}

LoopbackNetwork::Fate LoopbackNetwork::badWeather(double loss, double doubling, double delay, quint32 seed) {
  return [=, random = std::mt19937(seed)](bool, const QByteArray&) mutable {
    std::uniform_real_distribution<double> dice;
    if (dice(random) < loss) return Copies{};
    Copies copies{delay * dice(random)};
    if (dice(random) < doubling) copies.append(delay * dice(random));
    return copies;
  };
}

std::unique_ptr<DatagramSocket> LoopbackNetwork::connect(const QString&, quint16 port, SessionThread& thread,
                                                         DatagramSocket::Receiver receiver) {
  return std::make_unique<Socket>(*this, port, thread, std::move(receiver));
}

void LoopbackNetwork::carry(bool isFromClient, const QByteArray& datagram,
                            const std::function<void()>& deliver) const {
  for (const double seconds : fate ? fate(isFromClient, datagram) : Copies{0}) {
    if (seconds > 0) {
      runAfter(seconds, deliver);
    } else {
      deliver();
    }
  }
}
