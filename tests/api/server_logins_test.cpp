#include "api/request_log.h"
#include "api/requests/circle_req.h"
#include "api/requests/mail_server_req.h"
#include "api/requests/ws_chat_req.h"
#include "platform/base/manual_clock.h"
#include "protocol/session/check_connect_operation.h"
#include "service/loopback_client.h"
#include "utilities/device.h"

#include <gtest/gtest.h>

using namespace wire;

namespace {

// Signs in at the service's own server of each kind, with the packet of that kind.
class ServerLogins : public testing::Test {
 protected:
  ServerLogins() { SessionContext::setNetWorkStatus(1); }
  ~ServerLogins() override {
    CheckConnectOperation::setIsCanAutoConnect(false);
    CheckConnectOperation::setCurrentUser({});
    if (client) client->context.cancelAndWait();
    ManualClock::settle();
  }

  void logIn(const QString& context, const CommandTable& commands, const std::function<void()>& block) {
    client = LoopbackClient::make(context, "linyue");
    client->context.configure(commands, nullptr, {}, [block](SessionContext&, auto&, bool) { block(); });
    log = std::make_unique<RequestLog>(network, commands);
    client->logIn();
    clock.advance(1);
    EXPECT_EQ(client->context.connectState(), SessionContext::kConnected);
  }
  QList<RequestLog::Request> sent() {
    clock.advance(1);
    return log->take();
  }

  // Up to where the server may send. New commands raise it, and none that was known is forgotten.
  static S knownCommands(const CommandTable& commands, int atLeast) {
    EXPECT_GE(commands.highest, atLeast);
    return S{quint16(commands.highest)};
  }

  static constexpr quint32 kNow = 1709647629;
  const QString name = "linyue@yunshan.example";
  // As it is kept; it travels in lower case.
  const QString password =
      QCryptographicHash::hash(LoopbackService::kPassword, QCryptographicHash::Md5).toHex().toUpper();
  const QString digest = password.toLower();

  ManualClock clock{kNow};
  LoopbackService service;
  LoopbackNetwork network{service};
  std::unique_ptr<RequestLog> log;
  std::shared_ptr<LoopbackClient> client;
};

}  // namespace

TEST_F(ServerLogins, MessageServer) {
  logIn(kWServerContext, CommandTable::imServer(), [&] {
    WSChatReq::shareReq().login(name, password, "127.0.0.1", LoopbackService::kPort + 1, 19, 2, "device", 571,
                                true, false, true, 0);
  });
  WSChatReq::shareReq().logout();
  const QByteArray login =
      bytes(2u, Fixed{name, 260}, Fixed{digest, 36}, 19u, knownCommands(CommandTable::imServer(), 271), S{2},
            Fixed{application::deviceToken(), 65}, Fixed{"device", 33}, Zeros{2}, kNow, 571u, S{1}, S{0});
  EXPECT_EQ(login.size(), 432 - 12);
  EXPECT_EQ(sent(), (QList<RequestLog::Request>{{3, login}, {5, {}}}));
}

TEST_F(ServerLogins, MailServer) {
  logIn(kMServerContext, CommandTable::mailServer(), [&] {
    MailServerReq::shareReq().login(name, password, "127.0.0.1", LoopbackService::kPort + 3, 19, 1, "device",
                                    {}, true);
  });
  MailServerReq::shareReq().toBackGround();
  MailServerReq::shareReq().toFront();
  MailServerReq::shareReq().logout();
  const QByteArray login = bytes(Fixed{name, 260}, Fixed{digest, 36}, S{19}, S{2}, S{1}, Zeros{2}, kNow,
                                 Fixed{{}, 65}, Fixed{"device", 33}, Zeros{2});
  EXPECT_EQ(login.size(), 420 - 12);
  EXPECT_EQ(sent(), (QList<RequestLog::Request>{{10, login}, {16, {}}, {18, {}}, {21, {}}}));
}

TEST_F(ServerLogins, AppServerAndTheFeed) {
  logIn(kAppServerContext, CommandTable::appServer(), [&] {
    CircleReq::shareReq().login(name, password, 19, 2, "device", {}, "127.0.0.1", LoopbackService::kPort + 2,
                                true);
  });
  const QByteArray login =
      bytes(2u, Fixed{name, 260}, Fixed{digest, 36}, 19u, knownCommands(CommandTable::appServer(), 32021),
            S{2}, Fixed{{}, 65}, Fixed{"device", 33}, Zeros{2}, kNow);
  EXPECT_EQ(login.size(), 424 - 12);
  EXPECT_EQ(sent(), (QList<RequestLog::Request>{{30002, login}}));

  auto& circle = CircleReq::shareReq();
  const QString longPlace = QString(99, 'x') + "😀";
  circle.sendDongtai(0, 0, "早", {}, {}, {}, 0, "3,7", {}, 0xFFFFFFFF, 5);
  circle.sendDongtai(12, 8, "看", "120.5,30.25", longPlace, "0,8", 1, "3,7", {"77|4000|20|10"}, 0xFFFFFFFE,
                     6);
  circle.sendDongtaiDel(12);
  circle.sendDongtaiComment(12, 8, 3, "好", "0,8", 0xFFFFFFFF, 7);
  circle.sendDongtaiZan(12, 1);
  circle.sendDongtaiCommentDel(3, 2);
  circle.readDongtaiMessage(9, 3);
  circle.deleteDongtaiMessage(9, 4);
  circle.deleteDongtaiMessages({8, 9}, 5);
  circle.deleteAllDongtaiMessage(9, 6);
  circle.logout();
  const QList<RequestLog::Request> expected{
      {30008, bytes(~0u, 5u, 1u, Counted{"早"}, 0u, 0u, 1u, 0u, 0u, 0u)},
      {30008, bytes(~1u, 6u, 1u, Counted{"看"}, 8u, 12u, 0u, Counted{"120.5"}, Counted{"30.25"},
                    Counted{QString(99, 'x')}, 1u, 0u, 8u, 1u, 2u, 3u, 7u, 1u, 77u, 4000u, 20u, 10u)},
      {30010, bytes(12u, 12u)},
      {30016, bytes(~0u, 7u, 12u, 8u, 3u, Counted{"好"}, 1u, 0u, 8u)},
      {30018, bytes(1u, 12u)},
      {30032, bytes(2u, 3u)},
      {30026, bytes(3u, 9u)},
      {30028, bytes(4u, 0u, 1u, 9u)},
      {30028, bytes(5u, 0u, 2u, 8u, 9u)},
      {30028, bytes(6u, 1u, 9u)},
      {30004, {}},
  };
  EXPECT_EQ(sent(), expected);
}
