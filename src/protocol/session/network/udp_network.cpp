#include "protocol/session/network/udp_network.h"

#include "platform/base/thread_manager.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>
#include <QHostAddress>
#include <QHostInfo>

#include <algorithm>
#include <atomic>
#include <cstring>

namespace {

constexpr int kTries = 2;  // of an address that doesn't answer, before the next one gets its turn

struct Address {
  sockaddr_storage bytes{};
  socklen_t size = sizeof(bytes);

  sockaddr* get() { return reinterpret_cast<sockaddr*>(&bytes); }
  const sockaddr* get() const { return reinterpret_cast<const sockaddr*>(&bytes); }
  QAbstractSocket::NetworkLayerProtocol protocol() const {
    return get()->sa_family == AF_INET6 ? QAbstractSocket::IPv6Protocol : QAbstractSocket::IPv4Protocol;
  }
  bool operator==(const Address& other) const {
    return size == other.size && std::memcmp(&bytes, &other.bytes, size) == 0;
  }
};

Address addressOf(const QHostAddress& host, quint16 port) {
  Address address;
  if (host.protocol() == QAbstractSocket::IPv6Protocol) {
    auto& v6 = reinterpret_cast<sockaddr_in6&>(address.bytes);
    const Q_IPV6ADDR bytes = host.toIPv6Address();
    v6.sin6_family = AF_INET6;
    v6.sin6_port = htons(port);
    std::memcpy(&v6.sin6_addr, &bytes, sizeof(bytes));
    address.size = sizeof(v6);
  } else {
    auto& v4 = reinterpret_cast<sockaddr_in&>(address.bytes);
    v4.sin_family = AF_INET;
    v4.sin_port = htons(port);
    v4.sin_addr.s_addr = htonl(host.toIPv4Address());
    address.size = sizeof(v4);
  }
  return address;
}

// -1 if there is no way to the server. Only connecting tells, but a connected socket keeps this machine's
// address on that way, and isn't heard any more once a cable or a tunnel has brought a better one.
int openSocket(const Address& server) {
  const int file = ::socket(server.get()->sa_family, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  if (file < 0) return -1;
  // A long datagram can be too large for a tunnel on its way. By default routers may not cut it, and many
  // networks swallow what they answer instead.
  constexpr int kMayBeCut = IP_PMTUDISC_DONT;
  ::setsockopt(file, IPPROTO_IP, IP_MTU_DISCOVER, &kMayBeCut, sizeof(kMayBeCut));
  const sockaddr nobody{.sa_family = AF_UNSPEC, .sa_data = {}};
  if (::connect(file, server.get(), server.size) == 0 && ::connect(file, &nobody, sizeof(nobody)) == 0)
    return file;
  ::close(file);
  return -1;
}

// An open socket, which hears datagrams until it is stopped.
class Ear final : public SessionThread::Source {
 public:
  using Receiver = std::function<void(const Address& sender, const QByteArray& datagram)>;

  Ear(int file, Receiver receiver) : file_(file), receiver_(std::move(receiver)) {}
  ~Ear() override { ::close(file_); }

  bool send(const QByteArray& datagram, const Address& server) const {
    return ::sendto(file_, datagram.constData(), size_t(datagram.size()), MSG_NOSIGNAL | MSG_DONTWAIT,
                    server.get(), server.size) >= 0;
  }

  bool wait() override {
    sender_ = {};
    size_ = ::recvfrom(file_, datagram_, sizeof(datagram_), 0, sender_.get(), &sender_.size);
    return !isStopped_;
  }
  void take() override {
    if (!isStopped_ && size_ >= 0) receiver_(sender_, QByteArray(datagram_, size_));
  }
  // Closing it would leave the thread in its wait, and could give it somebody else's file to read. What is
  // being sent still leaves.
  void stop() override {
    isStopped_ = true;
    ::shutdown(file_, SHUT_RD);
  }

 private:
  const int file_;
  const Receiver receiver_;
  std::atomic<bool> isStopped_ = false;
  Address sender_;
  ssize_t size_ = 0;
  char datagram_[65536];
};

class UdpSocket final : public DatagramSocket {
 public:
  UdpSocket(const QString& host, quint16 port, SessionThread& thread, Receiver receiver)
      : host_(host), port_(port), thread_(thread), receiver_(std::move(receiver)) {
    open();
  }
  ~UdpSocket() override { close(); }

  // Where there is no way any more, another of the server's addresses may have one. For the server the same
  // session goes on.
  void send(const QByteArray& datagram) override {
    if (ear_ && !isHeard_ && tries_ >= kTries) tryNext();
    if (ear_) {
      write(datagram, true);
    } else {
      open(datagram);
    }
  }

 private:
  void open(const QByteArray& first) {
    waiting_ = first;  // the session has one packet in flight, and sends it again
    open();
  }
  void open() {
    if (addresses_.isEmpty()) return lookUp();
    // The first address that this machine has a way to.
    for (qsizetype i = 0; !ear_ && i < addresses_.size(); ++i) {
      server_ = addressOf(addresses_[i], port_);
      if (const int file = openSocket(server_); file >= 0) {
        const auto ear = std::make_shared<Ear>(
            file, [this](const Address& sender, const QByteArray& datagram) { receive(sender, datagram); });
        if (thread_.listen(ear)) ear_ = ear;
      }
    }
    if (!ear_) return addresses_.clear();  // the next datagram asks for the name once more
    if (!waiting_.isEmpty()) write(std::exchange(waiting_, {}), false);
  }

  // Nothing tells of an address where no server is any more. So those of one kind take turns until one
  // answers, which may also be an earlier one.
  void tryNext() {
    const auto alike = std::ranges::equal_range(addresses_, server_.protocol(), {}, &QHostAddress::protocol);
    std::ranges::rotate(alike, alike.begin() + 1);
    server_ = addressOf(alike.front(), port_);
    tries_ = 0;
  }

  void close() {
    if (!ear_) return;
    std::exchange(ear_, nullptr)->stop();
    if (std::exchange(isHeard_, false)) tries_ = 0;  // else they count on, and the next address gets its turn
  }

  // A name can take a minute. Both this thread and the few that all rooms share have to stay at hand.
  void lookUp() {
    if (const QHostAddress address(host_); !address.isNull()) return found({address});
    if (isLookingUp_) return;
    isLookingUp_ = ThreadManager::executeApartWithBlock(
        [this, host = host_, &thread = thread_, alive = std::weak_ptr(alive_)] {
          QList<QHostAddress> addresses = QHostInfo::fromName(host).addresses();
          // Not every server listens on IPv6, and on IPv4 they all do.
          std::ranges::stable_sort(addresses, {}, &QHostAddress::protocol);
          thread.async([this, addresses, alive] {
            if (alive.expired()) return;
            isLookingUp_ = false;
            found(addresses);
          });
        });
  }
  void found(const QList<QHostAddress>& addresses) {
    addresses_ = addresses;
    tries_ = 0;
    if (!addresses_.isEmpty()) open();
  }

  // The answer may come before the call to the system has returned.
  void write(const QByteArray& datagram, bool mayReopen) {
    ++tries_;
    thread_.runAfterwards(
        [=, this, &thread = thread_, ear = ear_, server = server_, alive = std::weak_ptr(alive_)] {
          if (ear->send(datagram, server) || !mayReopen) return;
          thread.async([=, this] {
            if (alive.expired()) return;
            if (ear == ear_) close();
            open(datagram);
          });
        });
  }

  void receive(const Address& sender, const QByteArray& datagram) {
    if (!isServer(sender)) return;
    server_ = sender;
    isHeard_ = true;
    receiver_(datagram);
  }
  bool isServer(const Address& sender) const {
    return sender == server_ || (!isHeard_ && std::ranges::any_of(addresses_, [&](const auto& address) {
             return sender == addressOf(address, port_);
           }));
  }

  const QString host_;
  const quint16 port_;
  SessionThread& thread_;
  const Receiver receiver_;
  const std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
  QList<QHostAddress> addresses_;
  bool isLookingUp_ = false;
  QByteArray waiting_;  // for a socket
  Address server_;
  bool isHeard_ = false;  // there
  int tries_ = 0;
  std::shared_ptr<Ear> ear_;
};

}  // namespace

std::unique_ptr<DatagramSocket> UdpNetwork::connect(const QString& host, quint16 port, SessionThread& thread,
                                                    DatagramSocket::Receiver receiver) {
  return std::make_unique<UdpSocket>(host, port, thread, std::move(receiver));
}
