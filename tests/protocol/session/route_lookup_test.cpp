#include "protocol/session/network/route_lookup.h"

#include "platform/base/folders.h"
#include "platform/base/late_file.h"
#include "platform/base/property_list.h"
#include "protocol/codec/records/mail_box2.h"
#include "protocol/codec/records/servers2.h"
#include "protocol/session/network/server_info.h"
#include "protocol/session/simulated_servers.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

constexpr quint16 kRoutePort = 2;

Servers2 answerTo(const QByteArray& question, quint32 status) {
  MailBox2 asked;
  EXPECT_TRUE(asked.parseWithData(question));
  EXPECT_EQ(question.size(), 268);
  EXPECT_EQ(asked.mMailBox, "li.ming@example.com");
  Servers2 answer;
  answer.message = {0, quint16(asked.message.mCmd + 1), asked.message.mSeqNum};
  answer.table.status = status;
  answer.table.serverMode = 1;
  answer.table.personId = 5;
  answer.table.orgId = 6;
  for (quint32 i = 0; i < 12; ++i) answer.table.servers.append({0, QString("10.0.0.%1").arg(i), 9000 + i});
  answer.countFields();
  return answer;
}

class RouteLookupTest : public testing::Test {
 protected:
  std::optional<quint32> ask() {
    std::optional<quint32> result;
    bool isDone = false;
    RouteLookup::start("route", kRoutePort, "li.ming@example.com", [&](const ServerTable* answer) {
      EXPECT_TRUE(MainQueue::isMainThread());
      EXPECT_FALSE(isDone);
      isDone = true;
      if (!answer) return;
      result = answer->status;
      table = *answer;
    });
    clock.advance(9.9);
    EXPECT_EQ(isDone, result.has_value());
    clock.advance(20);
    EXPECT_TRUE(isDone);
    return result;
  }

  ManualClock clock;
  SimulatedServers network;
  int questions = 0;
  ServerTable table;
};

}  // namespace

TEST_F(RouteLookupTest, KeepsTheTableOfAGoodAnswer) {
  network.ports[kRoutePort] = [&](const QByteArray& question, auto& answer) {
    if (++questions < 3) return;
    Servers2 foreign = answerTo(question, 0);
    foreign.message.mSeqNum += 1;
    foreign.table.personId = 99;
    answer(foreign.toData());
    answer(answerTo(question, 0).toData().chopped(3));
    answer(answerTo(question, 0).toData());
  };
  EXPECT_EQ(ask(), 0u);
  EXPECT_EQ(questions, 3);
  ServerInfo& info = ServerInfo::shareInstance();
  info.update(table);
  EXPECT_EQ(info.ips().size(), 12);
  EXPECT_EQ(info.hostAtIndex(ServerInfo::kAppServer), "10.0.0.11");
  EXPECT_EQ(info.portAtIndex(ServerInfo::kAppServer), 9011);
  EXPECT_TRUE(info.hostAtIndex(12).isNull());
  EXPECT_EQ(info.portAtIndex(-1), 0);
  EXPECT_EQ(info.personId(), 5u);

  LateFile::waitUntilWritten();
  const QVariantMap file = property_list::readFile(folders::conf() + "/server.plist")->toMap();
  EXPECT_EQ(file["ips"].toStringList(), info.ips());
  EXPECT_EQ(file["ports"].toList().value(11).toInt(), 9011);

  network.ports[kRoutePort] = [&](const QByteArray& question, auto& answer) {
    answer(answerTo(question, 3).toData());
  };
  EXPECT_EQ(ask(), 3u);
}

TEST_F(RouteLookupTest, AsksFiveTimesAndGivesUp) {
  network.ports[kRoutePort] = [&](auto&, auto&) { ++questions; };
  EXPECT_EQ(ask(), std::nullopt);
  EXPECT_EQ(questions, 5);
}

TEST_F(RouteLookupTest, AccountsOfADomainOnTrialAskWithTheirOwnCommand) {
  QList<int> commands;
  network.ports[kRoutePort] = [&](const QByteArray& question, auto& answer) {
    commands << Messagex::fastParseWithData(question)->mCmd;
    answer(answerTo(question, 0).toData());
  };
  for (const char* domains : {"", "example.org", "example.org, Example.com"}) {
    const SiteSettingsOverride site(kTrialDomains, domains);
    EXPECT_EQ(ask(), 0u);
  }
  EXPECT_EQ(commands, (QList<int>{222, 222, 262}));
}
