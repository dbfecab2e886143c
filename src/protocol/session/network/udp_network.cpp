#include "protocol/session/network/udp_network.h"

#include "platform/base/thread_manager.h"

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
  UdpSocket(const QString& host, quint16 port, SessionThread& thread, Receiver receiver)
      : host_(host), port_(port), thread_(thread), receiver_(std::move(receiver)) {
    open();
  }
  ~UdpSocket() override { close(); }

  // A socket keeps the address of this machine that it began with, which goes with its cable. Then another
  // one takes its place, for the server the same session goes on.
  void send(const QByteArray& datagram) override {
    if (file_ >= 0 && write(datagram)) return;
    close();
    waiting_ = datagram;  // the session has one packet in flight, and sends it again
    open();
  }

 private:
  void open() {
    if (addresses_.isEmpty()) return lookUp();
    // The first address that this machine has a way to.
    for (qsizetype i = 0; file_ < 0 && i < addresses_.size(); ++i) file_ = openSocket(addresses_[i], port_);
    if (file_ < 0) return addresses_.clear();  // the next datagram asks for the name once more
    thread_.watch(file_, [this] { receive(); });
    if (!waiting_.isEmpty()) write(std::exchange(waiting_, {}));
  }

  void close() {
    if (file_ < 0) return;
    thread_.watch(-1, {});
    ::close(std::exchange(file_, -1));
  }

  // A name can take seconds, and the thread has to stay at hand.
  void lookUp() {
    if (const QHostAddress address(host_); !address.isNull()) return found({address});
    if (std::exchange(isLookingUp_, true)) return;
    ThreadManager::executeInBackgroundWithBlock(
        [this, host = host_, &thread = thread_, alive = std::weak_ptr(alive_)] {
          QList<QHostAddress> addresses = QHostInfo::fromName(host).addresses();
          // Nothing tells of a server that doesn't listen on one of them, and on IPv4 they all do.
          std::ranges::stable_partition(addresses, [](const QHostAddress& address) {
            return address.protocol() == QAbstractSocket::IPv4Protocol;
          });
          thread.async([this, addresses, alive] {
            if (alive.expired()) return;
            isLookingUp_ = false;
            found(addresses);
          });
        });
  }
  void found(const QList<QHostAddress>& addresses) {
    addresses_ = addresses;
    if (!addresses_.isEmpty()) open();
  }

  bool write(const QByteArray& datagram) const {
    return ::send(file_, datagram.constData(), size_t(datagram.size()), MSG_NOSIGNAL) >= 0;
  }

  // A server that is down makes single calls fail; that is a lost datagram, no more.
  void receive() {
    const ssize_t size = ::recv(file_, buffer_, sizeof(buffer_), MSG_DONTWAIT);
    if (size >= 0) receiver_(QByteArray(buffer_, size));
  }

  const QString host_;
  const quint16 port_;
  SessionThread& thread_;
  const Receiver receiver_;
  const std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
  QList<QHostAddress> addresses_;
  bool isLookingUp_ = false;
  QByteArray waiting_;  // for a socket
  int file_ = -1;
  char buffer_[65536];
};

}  // namespace

std::unique_ptr<DatagramSocket> UdpNetwork::connect(const QString& host, quint16 port, SessionThread& thread,
                                                    DatagramSocket::Receiver receiver) {
  return std::make_unique<UdpSocket>(host, port, thread, std::move(receiver));
}
