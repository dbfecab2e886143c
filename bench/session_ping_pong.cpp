#include "harness/bar.h"
#include "platform/base/delegate.h"
#include "platform/base/main_queue.h"
#include "protocol/codec/records/login_result.h"
#include "protocol/codec/records/message_ack.h"
#include "protocol/session/command_table.h"
#include "protocol/session/session_context.h"
#include "reference/ping_pong.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <QCoreApplication>
#include <thread>

namespace {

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

void runMainUntil(const bool& isDone) {
  while (!isDone) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

SessionContext& connectedContext() {
  static SessionContext& context = SessionContext::contextWithIdentifier("bench");
  static SessionContextDelegate delegate;
  static const std::shared_ptr<SessionContextDelegate> holder(&delegate, [](auto*) {});
  if (context.isReady()) return context;
  static bool isConnected = false;
  delegate.didLoginWithResult = [](SessionContext&, auto&) { return true; };
  delegate.willChangeConnectState = [](SessionContext&, int state) { isConnected = state == 3; };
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
  runMainUntil(isConnected);
  return context;
}

double secondsOfRequests() {
  SessionContext& context = connectedContext();
  int left = plain::kPings;
  bool isDone = false;
  const std::function<void()> sendNext = [&] {
    auto ping = std::make_shared<Ping>();
    context.sendList().addObject(
        ping,
        [&](auto&) {
          if (--left > 0) return sendNext();
          isDone = true;
        },
        [] { fail("a request was lost"); });
  };
  return secondsOf([&] {
    sendNext();
    runMainUntil(isDone);
  });
}

const Bar pingPong("session.ping_pong", 2.0, secondsOfRequests, plain::secondsOfPingPong);

}  // namespace
