#include "harness/bar.h"
#include "protocol/codec/records/login_result.h"
#include "protocol/codec/records/message_ack.h"
#include "protocol/session/engine/command_table.h"
#include "protocol/session/session_context.h"
#include "reference/ping_pong.h"

#include <arpa/inet.h>
#include <sched.h>
#include <sys/socket.h>
#include <QEventLoop>
#include <thread>

namespace {

// All threads share one processor. Where they run is chance otherwise, and on some machines it costs five
// times as much to wake one on another processor.
[[maybe_unused]] const bool isOnOneProcessor = [] {
  cpu_set_t own;
  CPU_ZERO(&own);
  CPU_SET(::sched_getcpu(), &own);
  return ::sched_setaffinity(0, sizeof own, &own) == 0;
}();

// A whole packet of 1,412 bytes that is never cut.
class Ping final : public BaseHandle<Ping> {
 public:
  Messagex message = Messagex::messageWithCMD(80);
  QString text;
  void fields(auto& f) { f(message, fixed<1400>(text)); }
};

class User final : public SessionUser {
 public:
  QString name() const override { return "bench"; }
  QString password() const override { return "bench"; }
  void setPassword(const QString&) override {}
};

// Accepts the login and acknowledges everything else, as plainly as it can be done.
quint16 answeringPort() {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t length = sizeof(address);
  const int file = ::socket(AF_INET, SOCK_DGRAM, 0);
  if (file < 0 || ::bind(file, reinterpret_cast<sockaddr*>(&address), length) != 0 ||
      ::getsockname(file, reinterpret_cast<sockaddr*>(&address), &length) != 0) {
    fail("no socket on 127.0.0.1");
  }
  std::thread([file] {
    LoginResult accepted;
    accepted.mMessage = {0, 4, 1, 7};
    accepted.mAck = 1;
    const QByteArray loginResult = accepted.toData();
    char packet[2048];
    for (;;) {
      sockaddr_in from;
      socklen_t size = sizeof(from);
      if (::recvfrom(file, packet, sizeof(packet), 0, reinterpret_cast<sockaddr*>(&from), &size) < 12)
        continue;
      const auto answer = [&](const char* bytes, size_t count) {
        ::sendto(file, bytes, count, 0, reinterpret_cast<sockaddr*>(&from), size);
      };
      if (packet[3] == 3) {
        answer(loginResult.constData(), size_t(loginResult.size()));
      } else if (packet[3] != 0) {
        packet[0] = 0;
        packet[1] = 12;
        packet[3] = 0;  // an acknowledgement with the packet's own number
        answer(packet, 12);
      }
    }
  }).detach();
  return ntohs(address.sin_port);
}

SessionContext& connectedContext() {
  static SessionContext& context = SessionContext::contextWithIdentifier("bench");
  static SessionContextDelegate delegate;
  static const std::shared_ptr<SessionContextDelegate> holder(&delegate, [](auto*) {});
  if (context.isReady()) return context;
  QEventLoop loop;
  delegate.didLoginWithResult = [](SessionContext&, auto&) { return true; };
  delegate.willChangeConnectState = [&](SessionContext&, int state) {
    if (state == 3) loop.quit();
  };
  context.addDelegate(holder);
  SessionContext::setNetWorkStatus(1);
  context.configure(CommandTable::imServer(), nullptr, {}, [](SessionContext& own, auto&, bool) {
    own.setHost("127.0.0.1");
    own.setPort(answeringPort());
    auto login = std::make_shared<MessageAck>();
    login->setCmd(3);
    own.sendList().addObject(login, std::function<void()>());
  });
  context.loginWithUserInfo(std::make_shared<User>(), false);
  loop.exec();
  delegate.willChangeConnectState = nullptr;
  return context;
}

// So many requests wait in the list at a time; each acknowledged one is followed by another.
double secondsOfRequests(int waiting) {
  SessionContext& context = connectedContext();
  int toSend = plain::kPings;
  int left = plain::kPings;
  QEventLoop loop;
  const std::function<void()> sendNext = [&] {
    if (toSend-- <= 0) return;
    context.sendList().addObject(
        std::make_shared<Ping>(),
        [&](auto&) {
          if (--left == 0) return loop.quit();
          sendNext();
        },
        [] { fail("a request was lost"); });
  };
  return processorSecondsOf(
      [&] {
        for (int i = 0; i < waiting; ++i) sendNext();
        loop.exec();
      },
      Whose::kAllThreads);
}

// The next request is there when the acknowledgement comes, as with the pieces of a long one and whenever
// several are asked for.
const Bar listed(
    "session.ping_pong_listed", 2.0, [] { return secondsOfRequests(4); }, plain::secondsOfPingPong);
// The next request is made by the success block of the one before: one thread more to wake, which is a third
// of it all.
const Bar oneByOne(
    "session.ping_pong", 2.0, [] { return secondsOfRequests(1); }, plain::secondsOfPingPong);

}  // namespace
