#include "platform/base/files.h"
#include "programs/keyring.h"
#include "programs/wallet.h"
#include "service/sessions/service_sockets.h"
#include "support/built_client.h"
#include "support/built_service.h"
#include "support/print_qt.h"
#include "support/wire.h"

#include <gtest/gtest.h>

#include <csignal>
#include <QDir>
#include <QFileInfo>
#include <QRandomGenerator>

namespace {

using namespace wire;

const QString kDirectoryIsThere = "SELECT 1 FROM ZPERSON WHERE ZNAME = '陈默' AND ZDEPARTMENT > 0";

// The built client, signed in at a service that the test holds.
class SignedInClient : public testing::Test {
 protected:
  void SetUp() override {
    do {
      sockets.reset();
      service.emplace(BuiltService::somePort());
    } while (sockets.emplace(*service).takenPort() != 0);
    client.emplace(service->routePort(), QStringList(), BuiltClient::kProgram, bus);
    client->signIn("linyue");
    ASSERT_TRUE(client->comesToStore(kDirectoryIsThere));
  }

  quint32 idOf(const QString& person) const {
    return service->organisation.personWithAccount(person + '@' + Organisation::kDomain)->id;
  }
  void push(quint16 cmd, const QByteArray& body) {
    service->im.sessionsOf(idOf("linyue"))[0]->push(cmd, body);
  }
  void receive(const QString& words) {
    BaseChatSendVo text;
    text.type = 1;
    text.recverIds = {idOf("linyue")};
    text.context = words;
    service->im.chat().sendText(idOf("chenmo"), text);
    ASSERT_TRUE(client->comesToStore("SELECT 1 FROM ZBASECHAT WHERE ZCONTENT = '" + words + "'"));
  }

  QString bus;
  std::optional<LoopbackService> service;
  std::optional<ServiceSockets> sockets;
  std::optional<BuiltClient> client;
};

// No code of the client names this record: it is there only because it enters itself.
TEST_F(SignedInClient, KeepsTheTeamsArticles) {
  push(255,
       bytes(1u, 1'700'000'000u, 7u, 1u, Counted{"新版本"}, Counted{"更快了"}, Counted{""}, Counted{""}));
  EXPECT_TRUE(client->comesToStore("SELECT 1 FROM ZSERVICEMSG WHERE ZTITLE = '新版本'"));
}

TEST_F(SignedInClient, LogsAPacketThatNobodyHandles) {
  push(2, bytes(0u));
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return client->log().contains("Command 2 of"); }));
  push(60'000, bytes(0u));
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return client->log().contains("Command 60000 is beyond"); }));
}

TEST_F(SignedInClient, KeepsDraftAndReadStateWhenItIsTerminated) {
  receive("在吗");
  // The row can be tapped once the main screen has come to rest; in one place, quick taps would count as one.
  ASSERT_TRUE(BuiltProgram::waitUntil([&] {
    client->tap({270, 94});
    client->tap({160, 94});
    return client->stored("SELECT SUM(ZUNREADNUM) FROM ZRECENTCHAT") == QStringList("0");
  }));
  receive("有空吗");
  // It counts as read a moment after it came into view.
  ASSERT_TRUE(client->comesToStore("SELECT 1 WHERE (SELECT SUM(ZUNREADNUM) FROM ZRECENTCHAT) = 0"));
  client->type("马上");
  EXPECT_TRUE(client->end(SIGTERM));
  EXPECT_EQ(client->stored("SELECT ZINPUTCONTENT FROM ZBASECHAT WHERE ZINPUTCONTENT > ''"),
            QStringList("马上"));
  EXPECT_EQ(client->stored("SELECT SUM(ZUNREADNUM) FROM ZRECENTCHAT"), QStringList("0"));
}

TEST_F(SignedInClient, GoesOnWithAFileAfterItWasKilled) {
  constexpr qint64 kSize = 3'000'000, kCut = 1'234'567;
  QByteArray content(kSize, 0);
  QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(content.data()), kSize / 4);
  service->sendFile(idOf("chenmo"), idOf("linyue"), "图纸.zip", content);
  const QString path = client->home() + "/Documents/linyue@yunshan.example/other/图纸.zip";
  const QString moving = "SELECT 1 FROM ZBASECHAT WHERE ZSTATE & 96 AND NOT ZSTATE & 128";
  // One opens the chat, the other finds the bubble.
  const auto fetch = [&] {
    return BuiltProgram::waitUntil([&] {
      client->tap({270, 94});
      client->tap({160, 115});
      return !client->stored(moving).isEmpty();
    });
  };
  service->fileProxy.setFaults({.stallAt = kCut});
  ASSERT_TRUE(fetch());
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return QFileInfo(path + ".tmp").size() == kCut; }));

  client->killAndStartAgain();
  service->fileProxy.hangUp();
  service->fileProxy.setFaults({});
  service->fileProxy.bytesMoved = 0;
  client->type("yunshan");  // there is no keychain to remember it
  client->key(Qt::Key_Return);
  ASSERT_TRUE(client->comesToStore("SELECT 1 FROM ZBASECHAT WHERE ZSTATE & 128"));
  EXPECT_FALSE(QFileInfo::exists(path));
  ASSERT_TRUE(fetch());
  ASSERT_TRUE(client->comesToStore("SELECT 1 FROM ZBASECHAT WHERE ZSTATE & 256"));
  EXPECT_TRUE(files::read(path) == content);
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return service->fileProxy.bytesMoved == kSize - kCut; }));
}

// First among single pushes, then among the long packets that follow a login.
TEST_F(SignedInClient, HasEachPostAndCommentOnceAfterKillsInTheMiddleOfTheFeed) {
  FeedDesk& desk = service->app.feed();
  QStringList posts, comments;
  for (quint32 i = 1; i <= 100; ++i) {
    const quint32 id =
        desk.post({.authorId = idOf("chenmo"), .content = "早", .imagePackets = {{i, 1, 1, 1}}});
    posts << QString::number(id);
    comments << QString::number(desk.comment(id, idOf("suqing"), {.content = "好"}));
  }
  const auto storedPosts = [this] { return client->stored("SELECT ZSID FROM ZDONGTAI ORDER BY 1"); };
  const auto storedComments = [this] {
    return client->stored("SELECT ZSID FROM ZDONGTAICOMMENT ORDER BY 1");
  };
  for (int kill = 0; kill < 2; ++kill) {
    const qsizetype before = storedPosts().size();
    ASSERT_TRUE(
        BuiltProgram::waitUntil([&] { return storedPosts().size() > before || before == posts.size(); }));
    client->killAndStartAgain();
    client->type("yunshan");
    client->key(Qt::Key_Return);
  }
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return storedComments().size() >= comments.size(); }));
  EXPECT_EQ(storedPosts(), posts);
  EXPECT_EQ(storedComments(), comments);
  EXPECT_EQ(client->stored("SELECT ZSID FROM ZFILETRANSLATION WHERE ZTYPE = 'circleImage' ORDER BY 1"),
            posts);
}

class ClientWithKeyring : public SignedInClient {
 protected:
  void SetUp() override {
    if (!keyring.isThere) GTEST_SKIP() << "no dbus-daemon";
    bus = DesktopBus::shared().address;
    SignedInClient::SetUp();
  }

  Keyring keyring;
};

TEST_F(ClientWithKeyring, SignsInByItselfAtTheNextStartThoughAnotherHomeHasStoredItsPasswordSince) {
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return keyring.writes == 1; }));
  EXPECT_TRUE(client->end(SIGTERM));
  BuiltClient other(service->routePort(), {}, BuiltClient::kProgram, bus);
  other.signIn("suqing");
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return keyring.writes == 2; }));
  EXPECT_EQ(keyring.count(), 2u);

  client->startAgain();
  receive("又见面了");
  EXPECT_EQ(keyring.writes, 2) << "a write may put a dialog before the user, and nothing has changed";
}

TEST_F(ClientWithKeyring, WritesNothingOverAKeyringThatTheUserHasLeftLocked) {
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return keyring.writes == 1; }));
  keyring.isLocked = true;
  client->killAndStartAgain();
  EXPECT_EQ(keyring.refusals, 1);
  client->type("yunshan");
  client->key(Qt::Key_Return);
  receive("又见面了");
  EXPECT_EQ(keyring.writes, 1) << "the other passwords and the lock's pattern would be lost";
}

TEST_F(ClientWithKeyring, RemembersAPasswordThoughTheSecretServiceWasRestartedMeanwhile) {
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return keyring.writes == 1; }));
  keyring.sessions.clear();
  BuiltClient other(service->routePort(), {}, BuiltClient::kProgram, bus);
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return !keyring.sessions.isEmpty(); }));
  keyring.sessions.clear();
  other.signIn("suqing");
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return keyring.writes == 2; }));
}

TEST(ClientWithWallet, RemembersAPasswordThoughItsUserTakesHisTimeToOpenTheWallet) {
  Wallet wallet;
  if (!wallet.isThere) GTEST_SKIP() << "no dbus-daemon";
  const BuiltService service;
  BuiltClient client(service.port(), {}, BuiltClient::kProgram, DesktopBus::shared().address, "KDE");
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return wallet.wasAsked; }));
  wallet.isOpen = true;
  client.signIn("linyue");
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return wallet.written.contains("linyue"); }));

  wallet.written.clear();
  wallet.isOpen = false;
  client.killAndStartAgain();  // and the caret waits for whoever would rather type his password
  client.type("yunshan");
  client.key(Qt::Key_Return);
  wallet.isOpen = true;
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return wallet.written.contains("linyue"); }));
}

TEST(BuiltPrograms, EveryRouteEventAndHandlerIsRegistered) {
  const BuiltService service;
  BuiltClient client(service.port());
  client.signIn("linyue");
  // A session's handlers are checked when it is made ready: something must have come through each.
  ASSERT_TRUE(client.comesToStore(kDirectoryIsThere));
  ASSERT_TRUE(client.comesToStore("SELECT 1 FROM ZDONGTAI"));
  ASSERT_TRUE(client.comesToStore(
      "SELECT 1 FROM ZBASECHAT JOIN Z_PRIMARYKEY USING (Z_ENT) WHERE Z_NAME = 'MailChat'"));
  ASSERT_TRUE(client.end(SIGTERM));
  const QStringList log = client.log().split('\n');
  EXPECT_EQ(log.filter("Start of").size(), 1);
  EXPECT_EQ(log.filter(QRegularExpression("Nothing is registered|has no handler|not the record for")),
            QStringList());
}

// A host "http" would be kept, and nobody could sign in from then on.
TEST(BuiltPrograms, TheAddressOfAPageIsNoServer) {
  for (const QString address : {"http://im.yunshan.example:8000", "im.yunshan.example:99999"}) {
    SCOPED_TRACE(address.toStdString());
    const BuiltClient client(1, {"--server", address});
    const QString settings = client.home() + "/defaults.plist";
    const auto stored = [&] { return files::read(settings).value_or(QByteArray()); };
    ASSERT_TRUE(BuiltProgram::waitUntil([&] { return stored().contains("firstLaunching"); }));
    EXPECT_FALSE(stored().contains("kServerHost"));
  }
}

// Many clients can share one file of site settings, and the address of a person was for one start.
TEST(BuiltPrograms, ADesktopThatOpensTheClientAgainLeavesItItsHomeAndSite) {
  BuiltClient client(1, {"--site", "shared.conf", "yarrowenw://person?chenmo&7"});
  EXPECT_EQ(client.commandAtNextLogin(), QStringList({"--home", client.home(), "--site",
                                                      QDir::current().absoluteFilePath("shared.conf")}));
}

// Whoever works from home finds no window at the desktop that he has left open at the office.
TEST(BuiltPrograms, AStartAtAnotherDesktopOfTheSameUserTakesOver) {
  struct Client : BuiltClient {
    using BuiltClient::BuiltClient;
    using BuiltProgram::hasEnded;
    using BuiltProgram::process_;
  } client(1);
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return client.log().contains("Start of"); }));
  QProcess later;
  later.setProcessEnvironment(client.process_.processEnvironment());
  later.start(client.process_.program(), client.process_.arguments());
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return later.state() == QProcess::NotRunning; }));
  EXPECT_FALSE(client.hasEnded()) << "its window comes to the front";

  auto elsewhere = client.process_.processEnvironment();
  elsewhere.insert("DISPLAY", ":77.0");
  elsewhere.insert("WAYLAND_DISPLAY", "");
  later.setProcessEnvironment(elsewhere);
  later.start(client.process_.program(), client.process_.arguments());
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return client.hasEnded(); }));
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return client.log().count("Start of") == 2; }));
  later.kill();
  later.waitForFinished();
}

TEST(BuiltPrograms, TheDirectoryAndTheHistoryComeInBothServerModes) {
  for (const QString mode : {"1", "2"}) {
    SCOPED_TRACE("mode " + mode.toStdString());
    const BuiltService service({"--server-mode", mode});
    BuiltClient client(service.port());
    client.signIn("linyue");
    ASSERT_TRUE(client.comesToStore(kDirectoryIsThere));
    EXPECT_EQ(client.stored("SELECT 1 FROM ZPERSON WHERE ZACCOUNT LIKE '%@yunshan.example'").size(),
              Organisation().persons().size());
    EXPECT_TRUE(client.comesToStore("SELECT 1 FROM ZBASECHAT WHERE ZCONTENT LIKE '上线后给我发个简报%'"));
    client.keepPicture("built-mode-" + mode);
  }
}

}  // namespace
