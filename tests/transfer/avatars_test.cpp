#include "directory/domain.h"
#include "directory/organization_service.h"
#include "platform/base/notification_center.h"
#include "platform/objects/save_context.h"
#include "transfer/avatars/avatar_list.h"
#include "transfer/avatars/avatar_operation.h"
#include "transfer/avatars/avatar_req.h"
#include "transfer/avatars/avatar_service.h"
#include "transfer/transfer_test.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

class Avatars : public TransferTest {
 protected:
  Avatars() { transfers::configAvatar(*Accountx::currentAccount()); }
  ~Avatars() override {
    Person::fetchAvatar = {};
    OrganizationService::searchAvatar = {};
  }

  Person* person(const QString& name) { return main().first<Person>({"personId = %u", idOf(name)}); }
  static Script login() {
    return {{"", "connect success\r\n"},
            {"login linyue@yunshan.example " + kDigest.text.toUtf8() + "\r\n" + '\0', "* login success\r\n"}};
  }

  AvatarServer& server = service.avatars;
  AvatarReq& req = AvatarReq::shareReq();
};

}  // namespace

TEST_F(Avatars, AreAskedForLineByLineTheLatestWishFirst) {
  // All wishes are there before the server speaks.
  const Signal go;
  for (int i = 0; i < 2; ++i) AvatarOperation::queue().async([go] { go.wait(); });
  const QByteArray end = "\r\n* avatar get ok\r\n";
  QList<qint64> own;
  const auto heard = observe(kSelfAvatarDownloadSucc,
                             [&](const Notification& notice) { own.append(notice.object.toLongLong()); });
  play(server,
       login() + Script{{"avatar set a.example\r\navatar down 6\r\n", "* avatar get 0 0\r\n" + end},
                        {"avatar down 1003\r\n", "* avatar get 99  0\r\nab\r\nc" + end},
                        {"avatar set b.example\r\navatar down 7\r\n", "* avatar get 1 50\r\nd" + end}},
       [&] {
         for (const auto& [domain, id] :
              {std::pair{" a.example ", 1003}, {"b.example", 7}, {"a.example", 6}, {"a.example", 1003}}) {
           AvatarList::getInstance().push(domain, id);
         }
         go.set();
       });
  EXPECT_EQ(files::read(pathOf("head/1003.png")), "ab\r\nc");
  EXPECT_EQ(files::read(pathOf("head/7.png")), "d");
  EXPECT_FALSE(files::fileExist(pathOf("head/6.png")));
  EXPECT_EQ(person("linyue")->lAvatarTime(), 1);
  EXPECT_EQ(person("linyue")->sAvatarTime(), 1);
  EXPECT_THAT(own, ElementsAre(1003));
  EXPECT_TRUE(req.isExistAvatarDownload());
}

TEST_F(Avatars, ASearchNotesWhosePicturesHaveChanged) {
  save([](SaveContext& save) { save.create<Domain>()->setName("yunshan.example"); });
  const QByteArray list =
      QString("* id:%1 time:7\r\n* id:5 time:999\r\n* id:%1 time:40\r\nrubbish\r\n* id:1003 time:50\r\n")
          .arg(idOf("chenmo"))
          .toUtf8();
  play(server,
       login() + Script{{"avatar search 12\r\n", "*avatar list\r\n" + list + "*ok avatar sea"},
                        {"", "rch done\r\n"},
                        {"avatar search b.example 0\r\n", "*avatar list\r\n*ok avatar search done\r\n"}},
       [&] {
         req.searchAvatar({"yunshan.example", "b.example"}, {12.75, 0});
       });
  EXPECT_EQ(person("chenmo")->sAvatarTime(), 40);
  EXPECT_EQ(person("linyue")->sAvatarTime(), 0);
  AvatarService::didSaveAvatar(idOf("chenmo"), 39);
  clock.settle();
  EXPECT_EQ(person("chenmo")->sAvatarTime(), person("chenmo")->lAvatarTime());
  EXPECT_EQ(main().first<Domain>()->avatarTime(), 40);
  EXPECT_EQ(server.openConnections, 0);
}

TEST_F(Avatars, ShowOnceTheyHaveComeAlsoAfterTheServerHasHungUp) {
  service.givePortraits();
  server.setFaults({.dribbles = true});
  for (const char* name : {"chenmo", "linyue"}) {
    save([&](SaveContext& save) {
      save.take(person(name))->setHeadPic("10000");
      save.take(person(name))->setDomainName(Organisation::kDomain);
    });
    const Image plain = person(name)->avatar();
    clock.advance(100);
    EXPECT_EQ(QImage(pathOf(QString("head/%1.png").arg(idOf(name)))).width(), 160);
    EXPECT_EQ(person(name)->lAvatarTime(), Organisation::kFounded);
    EXPECT_NE(person(name)->avatar().size(), plain.size());
    clock.settle();
    server.hangUp();
  }
  EXPECT_EQ(server.connections, 2);
}

TEST_F(Avatars, ABadServerIsHungUpOn) {
  const QByteArray welcome = "connect success\r\n* login success\r\n";
  const struct {
    QByteArray opening;
    bool goesOnForEver;
  } cases[] = {{"connect success\n\n", false},
               {"", true},
               {"connect success\r\n* login failure\r\n", false},
               {welcome, true},
               {welcome + "*avatar list\r\n", true},
               {welcome + "* avatar get 5 5\r\nab", false}};
  for (const auto& c : cases) {
    std::atomic<qint64> said = 0;
    server.setFaults({.impostor = [&](Connection& client) {
      client.write(c.opening);
      while (c.goesOnForEver && said < 100'000'000 && client.write(QByteArray(65536, 'x'))) said += 65536;
      while (client.read(1)) {
      }
    }});
    req.downloadAvatar("a.example", 1);
    req.searchAvatar({"a.example"}, {0});
    clock.advance(31);
    EXPECT_LT(said, 40'000'000);
    EXPECT_EQ(server.openConnections, 0);
    req.cancelAllAvatarOperation();  // one may wait for another wish
    clock.settle();
    EXPECT_EQ(AvatarOperation::queue().operationCount(), 0);
    EXPECT_TRUE(AvatarList::getInstance().isEmpty());
    EXPECT_FALSE(files::fileExist(pathOf("head/1.png")));
  }
}

TEST_F(Avatars, OneThatTheServerCantDeliverKeepsNoOthersAway) {
  server.setFaults({.impostor = [](Connection& client) {
    client.write("connect success\r\n");
    client.readLine(1000);
    client.write("* login success\r\n");
    while (const auto line = client.readLine(1000)) {
      if (line->contains("down 4")) return;                       // hangs up
      if (line->contains("down 3")) return void(client.read(1));  // says nothing
      if (line->contains("down")) client.write("* avatar get 1 50\r\nd\r\n* avatar get ok\r\n");
    }
  }});
  for (int id = 1; id <= 5; ++id) AvatarList::getInstance().push("a.example", id);
  clock.advance(100);
  for (int id = 1; id <= 5; ++id) {
    EXPECT_EQ(files::fileExist(pathOf(QString("head/%1.png").arg(id))), id != 3 && id != 4) << id;
  }
  const int connections = server.connections;
  AvatarList::getInstance().push("a.example", 4);
  clock.advance(1);
  EXPECT_EQ(server.connections, connections);
}

TEST_F(Avatars, ComeOverANewConnectionWhenTheOldOneHasDiedUnnoticed) {
  server.setFaults({.impostor = [](Connection& client) {
    client.write("connect success\r\n");
    client.readLine(1000);
    client.write("* login success\r\n");
    bool knowsDomain = false;  // told anew on each connection
    while (const auto line = client.readLine(1000)) {
      knowsDomain = knowsDomain || line->contains("set a.example");
      if (!knowsDomain) return;
      if (!line->contains("down")) continue;
      client.write("* avatar get 1 50\r\nd\r\n* avatar get ok\r\n");
      while (client.read(1)) {  // forgotten by a firewall on its way
      }
    }
  }});
  // After a long rest the old connection isn't even tried.
  const struct { double rest, patience; } cases[] = {{0, 1}, {10, 31}, {120, 1}};
  int id = 0;
  for (const auto& c : cases) {
    clock.advance(c.rest);
    AvatarList::getInstance().push("a.example", ++id);
    clock.advance(c.patience);
    EXPECT_TRUE(files::fileExist(pathOf(QString("head/%1.png").arg(id)))) << c.rest;
  }
}
