#include "protocol/session/network/udp_network.h"

#include "protocol/session/dispatch/thread_manager.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>
#include <QHostAddress>
#include <QHostInfo>

#include <algorithm>
#include <cstring>

namespace {

int openSocket(const QHostAddress& host, quint16 port) {
  sockaddr_storage address{};
  socklen_t size = 0;
  if (host.protocol() == QAbstractSocket::IPv6Protocol) {
    auto& v6 = reinterpret_cast<sockaddr_in6&>(address);
    const Q_IPV6ADDR bytes = host.toIPv6Address();
    v6.sin6_family = AF_INET6;
    v6.sin6_port = htons(port);
    std::memcpy(&v6.sin6_addr, &bytes, sizeof(bytes));
    size = sizeof(v6);
  } else {
    auto& v4 = reinterpret_cast<sockaddr_in&>(address);
    v4.sin_family = AF_INET;
    v4.sin_port = htons(port);
    v4.sin_addr.s_addr = htonl(host.toIPv4Address());
    size = sizeof(v4);
  }
  const int file = ::socket(address.ss_family, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
  if (file < 0) return -1;
  if (::connect(file, reinterpret_cast<sockaddr*>(&address), size) == 0) return file;
  ::close(file);
  return -1;
}

class UdpSocket final : public DatagramSocket {
 public:
  UdpSocket(SessionThread& thread, Receiver receiver) : thread_(thread), receiver_(std::move(receiver)) {}
  ~UdpSocket() override {
    if (file_ < 0) return;
    thread_.watch(-1, {});
    ::close(file_);
  }

  // The first address that this machine has a way to.
  void open(const QList<QHostAddress>& addresses, quint16 port) {
    for (qsizetype i = 0; file_ < 0 && i < addresses.size(); ++i) file_ = openSocket(addresses[i], port);
    if (file_ < 0) return;
    thread_.watch(file_, [this] { receive(); });
    if (!early_.isEmpty()) send(std::exchange(early_, {}));
  }
  std::weak_ptr<bool> alive() const { return alive_; }

  void send(const QByteArray& datagram) override {
    if (file_ < 0) {
      early_ = datagram;  // the host's name is still being looked up; the session has one packet in flight
    } else {
      ::send(file_, datagram.constData(), size_t(datagram.size()), MSG_NOSIGNAL);
    }
  }

 private:
  // A server that is down makes single calls fail; that is a lost datagram, no more.
  void receive() {
    const ssize_t size = ::recv(file_, buffer_, sizeof(buffer_), MSG_DONTWAIT);
    if (size >= 0) receiver_(QByteArray(buffer_, size));
  }

  SessionThread& thread_;
  const Receiver receiver_;
  const std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
  QByteArray early_;
  int file_ = -1;
  char buffer_[65536];
};

}  // namespace

std::unique_ptr<DatagramSocket> UdpNetwork::connect(const QString& host, quint16 port, SessionThread& thread,
                                                    DatagramSocket::Receiver receiver) {
  auto socket = std::make_unique<UdpSocket>(thread, std::move(receiver));
  if (const QHostAddress address(host); !address.isNull()) {
    socket->open({address}, port);
    return socket;
  }
  // A name can take seconds, and the thread has to stay at hand.
  ThreadManager::executeInBackgroundWithBlock(
      [host, port, &thread, socket = socket.get(), alive = socket->alive()] {
        QList<QHostAddress> addresses = QHostInfo::fromName(host).addresses();
        // Nothing tells of a server that doesn't listen on one of them, and on IPv4 they all do.
        std::ranges::stable_partition(addresses, [](const QHostAddress& address) {
          return address.protocol() == QAbstractSocket::IPv4Protocol;
        });
        thread.async([addresses, port, socket, alive] {
          if (!alive.expired()) socket->open(addresses, port);
        });
      });
  return socket;
}
