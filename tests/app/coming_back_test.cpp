#include "api/services/login/login_service.h"
#include "api/shell.h"
#include "app/app_test.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/base/notification_center.h"
#include "platform/base/reachability.h"
#include "platform/base/site_settings.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/object_context.h"
#include "platform/views/controllers/navigation_controller.h"
#include "protocol/codec/records/bare_header.h"
#include "protocol/codec/records/servers2.h"
#include "protocol/session/network/server_info.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_service.h"
#include "utilities/device.h"

#include <random>

namespace {

enum Server { kRoute, kMessages, kApp, kMail };

// Whatever happens to the servers and to the way there: the client is online again soon after it can be.
class ComingBack : public AppTest {
 protected:
  static constexpr double kSoon = 60;
  static constexpr double kWhenMoved = 180;

  static quint16 portOf(int server) { return quint16(LoopbackService::kPort + server); }
  static bool isConnected(int server) {
    static const QString names[] = {{}, kWServerContext, kAppServerContext, kMServerContext};
    return SessionContext::contextWithIdentifier(names[server]).connectState() == SessionContext::kConnected;
  }
  // As a server does that starts anew: it knows nobody.
  void restart(int server) {
    SessionServer* servers[] = {nullptr, &service.im, &service.app, &service.mail};
    if (servers[server]) servers[server]->restart();
  }
  // What the client knows of these entries is out of date.
  void moveAway(const QList<int>& entries) {
    ServerTable old = service.serversFor(idOf("linyue"));
    for (const int entry : entries) old.servers[entry].port = 1;
    ServerInfo::shareInstance().update(old);
  }
  // The route server is asked anew.
  static void beginDay() {
    UserDefaults::standard().remove("kLastGetServerDateKey" + application::appVersion());
    main()->dayDidChange();
  }
  void expectAllConnected() {
    for (const int server : {kMessages, kApp, kMail}) EXPECT_TRUE(isConnected(server)) << server;
    EXPECT_TRUE(Accountx::currentAccount()->person()->isOnline());
  }
  void expectSignedInNowhere() {
    for (const SessionServer* server :
         {static_cast<SessionServer*>(&service.im), static_cast<SessionServer*>(&service.app),
          static_cast<SessionServer*>(&service.mail)}) {
      EXPECT_TRUE(server->sessionsOf(idOf("linyue")).isEmpty());
    }
  }
};

}  // namespace

TEST_F(ComingBack, ServersThatGoAndReturnInAnyOrderFindTheClientWithinAMinute) {
  signIn("linyue");
  phone.advance(10);
  std::mt19937 dice(1);
  const auto upTo = [&dice](int most) { return std::uniform_int_distribution(0, most)(dice); };
  for (int round = 0; round < 25; ++round) {
    SCOPED_TRACE(round);
    struct Outage {
      int server, begin, end;
      bool isRestart;
    };
    QList<Outage> outages;
    int end = 0;
    if (upTo(4) == 0)
      service.restart();  // as if the machine had slept: it counts no seconds, and is forgotten
    for (const int server : {kRoute, kMessages, kApp, kMail}) {
      if (upTo(3) == 0) continue;
      const int begin = upTo(40);
      outages.append({server, begin, begin + upTo(upTo(1) ? 400 : 40), upTo(1) == 1});
      end = std::max(end, outages.last().end);
    }
    for (int second = 0; second <= end + int(kSoon); ++second) {
      for (const Outage& outage : outages) {
        if (second == outage.begin) network.away.insert(portOf(outage.server));
        if (second == outage.end) {
          network.away.erase(portOf(outage.server));
          if (outage.isRestart) restart(outage.server);
        }
        if (second == outage.end + int(kSoon) && outage.server != kRoute) {
          EXPECT_TRUE(isConnected(outage.server))
              << outage.server << " away from " << outage.begin << " to " << outage.end;
        }
      }
      phone.advance(1);
    }
    expectAllConnected();
  }
}

TEST_F(ComingBack, TheMessageServerIsFoundWhileTheRouteServerStaysAway) {
  signIn("linyue");
  for (const int server : {kRoute, kMessages, kApp, kMail}) network.away.insert(portOf(server));
  phone.advance(200);
  network.away = {portOf(kRoute)};
  phone.advance(kSoon);
  expectAllConnected();
}

// The client waits longer and longer for servers that it can't reach.
TEST_F(ComingBack, ServersBehindATunnelAreReachedAsSoonAsItStands) {
  signIn("linyue");
  for (const int server : {kRoute, kMessages, kApp, kMail}) network.away.insert(portOf(server));
  phone.advance(300);
  const auto& session = SessionContext::contextWithIdentifier(kWServerContext);
  while (session.connectState() != SessionContext::kNotConnected) phone.advance(1);
  network.away.clear();
  postNotification(kAddressesChangedNotification);
  phone.advance(3);
  expectAllConnected();
}

// Each server answers to where the client's last packet came from.
TEST_F(ComingBack, MessagesFindAComputerThatHasLostItsCableButKeptItsWiFi) {
  signIn("linyue");
  phone.advance(40);  // the next heartbeat is far
  bool isFound = false;
  network.fate = [&isFound](bool isFromClient, const QByteArray&) {
    isFound = isFound || isFromClient;
    return isFound ? LoopbackNetwork::Copies{0} : LoopbackNetwork::Copies{};
  };
  BaseChatSendVo text;
  text.type = 1;
  text.recverIds = {idOf("linyue")};
  text.context = "你在哪里";
  service.im.chat().sendText(idOf("chenmo"), text);
  postNotification(kAddressesChangedNotification);
  phone.advance(3);
  EXPECT_TRUE(phone.shows(text.context));
}

TEST_F(ComingBack, ALogoutWhoseCodeAllowsAReturnIsFollowedByOne) {
  signIn("linyue");
  for (const quint32 code : {0, 1, 2, 10, 77}) {
    SCOPED_TRACE(code);
    sendAway("linyue", code);
    phone.advance(kSoon);
    expectAllConnected();
    EXPECT_EQ(service.im.sessionsOf(idOf("linyue")).size(), 1);
  }
  // The same for a login that is refused without a reason that concerns the user.
  service.im.loginAnswer = 12;
  service.im.restart();
  phone.advance(100);
  EXPECT_FALSE(isConnected(kMessages));
  service.im.loginAnswer.reset();
  phone.advance(kSoon);
  expectAllConnected();
}

TEST_F(ComingBack, WhoIsSentAwayBelowAPresentedScreenStaysSignedOut) {
  signIn("linyue");
  phone.advance(3);
  main()->navigationController()->presentViewController(std::make_shared<ViewController>(), true);
  phone.advance(1);
  sendAway("linyue", 8);
  phone.advance(kSoon);
  EXPECT_FALSE(main());
  EXPECT_TRUE(service.im.sessionsOf(idOf("linyue")).isEmpty());
}

TEST_F(ComingBack, WhoSignsOutWhileTheRouteServerIsAskedIsSignedInNowhereAgain) {
  for (const double delay : {0.02, 0.05, 0.08}) {
    SCOPED_TRACE(delay);
    signIn("linyue");
    phone.advance(10);
    network.fate = [delay](bool isFromClient, const QByteArray&) {
      return LoopbackNetwork::Copies{isFromClient ? 0 : delay};
    };
    beginDay();
    main()->logoutAndBackToLogoWithoutNotice();
    phone.advance(10);
    expectSignedInNowhere();
  }
}

// The server is still to acknowledge what has been read last, and the logout waits behind that.
TEST_F(ComingBack, WhoSignsOutFarAwayFromTheServersIsSignedInNowhere) {
  signIn("linyue");
  phone.advance(10);
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{0.3}; };
  BaseChatSendVo text;
  text.type = 1;
  text.recverIds = {idOf("linyue")};
  text.context = "下班了吗";
  service.im.chat().sendText(idOf("chenmo"), text);
  phone.advance(3);
  phone.tapText(text.context);
  phone.advance(0.5);
  main()->logoutAndBackToLogoWithoutNotice();
  phone.advance(3);
  expectSignedInNowhere();
}

// The client is looking for them all the while.
TEST_F(ComingBack, WhoSignsOutWhileAllServersAreAwayLeavesAtOnceAndStaysSignedOut) {
  signIn("linyue");
  phone.advance(10);
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{}; };
  phone.advance(70);
  Shell::shared()->logout();
  phone.advance(1);
  phone.tapText(localized("logout"));
  phone.advance(0.5);
  EXPECT_FALSE(main());
  service.restart();
  network.fate = nullptr;
  phone.advance(kSoon);
  EXPECT_TRUE(service.im.sessionsOf(idOf("linyue")).isEmpty());
}

TEST_F(ComingBack, AServerThatHasMovedIsFoundThoughTheOthersStillWork) {
  signIn("linyue");
  phone.advance(10);
  moveAway({ServerInfo::kAppServer, ServerInfo::kMailServer});
  service.app.restart();
  service.mail.restart();
  phone.advance(kWhenMoved);
  expectAllConnected();
}

// In the morning the tunnel to the organisation stands a minute later than the network.
TEST_F(ComingBack, AFileServerThatHasMovedIsFoundThoughTheDayBeginsWithoutTheRouteServer) {
  signIn("linyue");
  phone.advance(10);
  const quint16 port = ServerInfo::shareInstance().portAtIndex(ServerInfo::kFileProxy);
  moveAway({ServerInfo::kFileProxy});
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{}; };
  UserDefaults::standard().remove("kLastGetServerDateKey" + application::appVersion());
  phone.advance(80);
  network.fate = nullptr;
  postNotification(kAddressesChangedNotification);
  phone.advance(kSoon);
  expectAllConnected();
  EXPECT_EQ(ServerInfo::shareInstance().portAtIndex(ServerInfo::kFileProxy), port);
}

TEST_F(ComingBack, ServersThatHaveMovedAreFoundWhileTheNetworkRenewsItsAddresses) {
  signIn("linyue");
  phone.advance(10);
  moveAway({ServerInfo::kImServer, ServerInfo::kAppServer, ServerInfo::kMailServer});
  service.restart();
  for (int second = 0; second < kWhenMoved; second += 20) {
    postNotification(kAddressesChangedNotification);
    phone.advance(20);
  }
  expectAllConnected();
}

TEST_F(ComingBack, OnlyALookupThatIsStillWantedChangesTheServers) {
  signIn("linyue");
  phone.advance(10);
  ServerTable other = service.serversFor(idOf("linyue"));
  other.orgId = 99;
  ServerInfo::shareInstance().update(other);
  LoginService logins;
  logins.getServer(Accountx::currentAccount());
  logins.cancelGetServer();
  phone.advance(1);
  EXPECT_EQ(ServerInfo::shareInstance().orgId(), 99u);
  logins.getServer(Accountx::currentAccount());
  phone.advance(1);
  EXPECT_EQ(ServerInfo::shareInstance().orgId(), 1u);
}

TEST_F(ComingBack, WhoIsSignedInStaysTheSameWhateverTheRouteServerTells) {
  signIn("linyue");
  phone.advance(10);
  ServerInfo::shareInstance().update(service.serversFor(idOf("malong")));
  network.away = {portOf(kRoute)};  // then the table at hand is taken
  beginDay();
  phone.advance(kSoon);
  EXPECT_EQ(Accountx::currentAccount()->personId(), idOf("linyue"));
  expectAllConnected();
}

TEST_F(ComingBack, LoginsWithinOneSecondAreDifferentOnes) {
  signIn("linyue");
  phone.advance(10);
  for (int time = 0; time < 2; ++time) {
    Reachability::fix(NetworkKind::kMobile);
    phone.advance(0.1);
    Reachability::fix(NetworkKind::kWifi);
    phone.advance(0.1);
  }
  int commands = 0;
  service.im.answer<BareHeader>(94, [&commands](const Request&, const BareHeader&) { ++commands; });
  LoginService::enterForeground();
  phone.advance(1);
  EXPECT_EQ(commands, 1) << "the server takes the new numbers for old ones";
}

TEST_F(ComingBack, APostForAServerThatHasForgottenTheSessionIsPublishedOnce) {
  const SiteSettingsOverride site{{{"feedTab", "yes"}}};
  signIn("luoxin");
  phone.advance(10);
  for (const int pause : {3, 20}) {
    service.app.restart();
    phone.advance(pause);
    const quint32 before = service.app.feed().lastPostId();
    const QString text = QString("早上好 %1").arg(pause);
    DongTaiService::sendDongtai({.authorId = idOf("luoxin"), .content = text});
    phone.advance(kSoon);
    EXPECT_NE(service.app.feed().lastPostId(), before);
    EXPECT_EQ(accountStore().main().count<DongTai>({"content = %@", text}), 1);
    EXPECT_FALSE(DongTaiService::hasFailed(*accountStore().main().first<DongTai>({"content = %@", text})));
  }
}
