#include "transfer/engine/tcp_stream.h"

#include "platform/base/thread_manager.h"
#include "platform/base/work_count.h"

#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>
#include <algorithm>
#include <cerrno>
#include <map>
#include <mutex>
#include <string>
#include <vector>

namespace {

// Nothing tells of an address where no server is any more. Then the next one gets its turn.
constexpr int kPatience = 3000;  // in milliseconds

// Where each server was reached last. Its other addresses may be silent for days, and not every file is to
// wait for them.
struct Reached {
  std::mutex mutex;
  std::map<std::pair<QString, quint16>, std::string> addresses;
};
Reached& reached() {
  static auto* const reached = new Reached;  // transfers may end after the statics
  return *reached;
}

std::string bytesOf(const addrinfo& address) {
  return {reinterpret_cast<const char*>(address.ai_addr), address.ai_addrlen};
}

}  // namespace

TcpStream::TcpStream(int socket) : socket_(socket), alarm_(eventfd(0, EFD_CLOEXEC)) {
  if (socket_ >= 0) prepareSending();
}

TcpStream::~TcpStream() {
  if (socket_ >= 0) close(socket_);
  if (alarm_ >= 0) close(alarm_);
}

// What has become of a host's name.
struct TcpStream::Lookup {
  Lookup() = default;
  ~Lookup() {
    if (addresses) freeaddrinfo(addresses);
    if (end >= 0) close(end);
  }
  Lookup(const Lookup&) = delete;
  Lookup& operator=(const Lookup&) = delete;

  std::atomic<addrinfo*> addresses{nullptr};
  const int end = eventfd(0, EFD_CLOEXEC);  // readable then
};

// The system's look-up can take half a minute and can't be ended, so it runs on a thread that nobody waits
// for.
std::shared_ptr<TcpStream::Lookup> TcpStream::lookUp(const QString& host, quint16 port) {
  auto lookup = std::make_shared<Lookup>();
  const bool isAsked = ThreadManager::executeApartWithBlock(
      [lookup, name = host.toUtf8(), service = QByteArray::number(port)] {
        const addrinfo wanted{.ai_flags = AI_NUMERICSERV, .ai_socktype = SOCK_STREAM};
        addrinfo* addresses = nullptr;
        if (getaddrinfo(name, service, &wanted, &addresses) == 0) lookup->addresses = addresses;
        eventfd_write(lookup->end, 1);
      });
  if (!isAsked) eventfd_write(lookup->end, 1);
  return lookup;
}

bool TcpStream::connect(const QString& host, quint16 port) {
  const auto lookup = lookUp(host, port);
  if (alarm_ < 0 || lookup->end < 0 || !waitFor(lookup->end, POLLIN)) return false;
  std::vector<const addrinfo*> addresses;
  for (const addrinfo* address = lookup->addresses; address; address = address->ai_next)
    addresses.push_back(address);
  const std::pair server(host, port);
  {
    const std::scoped_lock lock(reached().mutex);
    std::ranges::stable_partition(addresses, [last = reached().addresses[server]](const auto* address) {
      return bytesOf(*address) == last;
    });
  }
  for (const addrinfo* address : addresses) {
    if (isAborted_) break;
    if (!connectTo(*address, address == addresses.back() ? -1 : kPatience)) continue;
    const std::scoped_lock lock(reached().mutex);
    reached().addresses[server] = bytesOf(*address);
    return true;
  }
  return false;
}

bool TcpStream::connectTo(const addrinfo& address, int limit) {
  if (socket_ >= 0) close(socket_);
  socket_ = socket(address.ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  if (socket_ < 0) return false;
  prepareSending();
  if (::connect(socket_, address.ai_addr, address.ai_addrlen) == 0) return true;
  if (errno != EINPROGRESS || !waitFor(socket_, POLLOUT, limit)) return false;
  int error = 0;
  socklen_t size = sizeof error;
  return getsockopt(socket_, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
}

// A request of two short writes would otherwise wait for the acknowledgement of the first. And the system
// would take megabytes ahead, which count as sent: a slow line needs longer for them than anybody waits for
// an answer.
void TcpStream::prepareSending() {
  const int on = 1, mostAhead = 64 << 10;
  setsockopt(socket_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
  setsockopt(socket_, IPPROTO_TCP, TCP_NOTSENT_LOWAT, &mostAhead, sizeof mostAhead);
}

qsizetype TcpStream::read(char* bytes, qsizetype most) {
  while (!isAborted_) {
    const ssize_t count = recv(socket_, bytes, size_t(most), MSG_DONTWAIT);
    if (count >= 0) return count;
    if (!mayRepeat(POLLIN)) break;
  }
  return 0;
}

bool TcpStream::write(QByteArrayView bytes) {
  while (!bytes.isEmpty() && !isAborted_) {
    const ssize_t count = send(socket_, bytes.data(), size_t(bytes.size()), MSG_DONTWAIT | MSG_NOSIGNAL);
    if (count >= 0) {
      bytes = bytes.sliced(count);
    } else if (!mayRepeat(POLLOUT)) {
      return false;
    }
  }
  return bytes.isEmpty();
}

void TcpStream::abort() {
  isAborted_ = true;
  eventfd_write(alarm_, 1);
}

bool TcpStream::mayRepeat(short event) {
  return errno == EINTR || (errno == EAGAIN && waitFor(socket_, event));
}

bool TcpStream::waitFor(int file, short event, int limit) {
  pollfd watched[] = {{file, event, 0}, {alarm_, POLLIN, 0}};
  WorkCount::end();  // the far side may take for ever
  int count = 0;
  do {
    count = poll(watched, 2, limit);
  } while (count < 0 && errno == EINTR);
  WorkCount::begin();
  return count > 0 && !isAborted_;
}
