#include "protocol/session/engine/session_engine.h"

#include "protocol/session/simulated_session.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct BadNetwork {
  const char* name;
  SimulatedNetwork network;
};

class OnABadNetwork : public testing::TestWithParam<BadNetwork> {};

}  // namespace

TEST_P(OnABadNetwork, HandlesEachRecordOnceAndInOrderAndEndsEachRequestOnce) {
  constexpr int kCount = 400;
  constexpr int kSizes[] = {4, 1399, 1400, 1401, 2800, 9000};
  SimulatedSession session(GetParam().network);
  session.server.securityCode = "2309737967";
  session.logInAndWait();
  for (int i = 0; i < kCount; ++i) {
    const int size = kSizes[i % std::size(kSizes)];
    session.addRequest(i, size);
    session.server.push(74, bodyOf(i, size));
  }
  session.runUntil([&] {
    return session.successes.size() + session.failures.size() == kCount && session.records.size() >= kCount;
  });

  ASSERT_EQ(session.records.size(), kCount);
  for (int i = 0; i < kCount; ++i) {
    EXPECT_EQ(session.records[i], bodyOf(i, kSizes[i % std::size(kSizes)]));
    EXPECT_EQ(session.successes[i] + session.failures[i], 1) << i;
  }
  int last = -1;
  for (const QByteArray& body : session.server.received) {
    const int number = numberOf(body);
    EXPECT_GT(number, last);
    EXPECT_EQ(body, bodyOf(number, kSizes[number % std::size(kSizes)]));
    session.successes.erase(number);
    last = number;
  }
  for (auto& [number, count] : session.successes) EXPECT_EQ(count, 0) << number << " never arrived";
}

INSTANTIATE_TEST_SUITE_P(Networks, OnABadNetwork,
                         testing::Values(BadNetwork{"Good", {}},
                                         BadNetwork{"Doubling", {.doubling = 0.5, .jitter = 0.5}},
                                         BadNetwork{"Slow", {.delay = 1.5, .jitter = 1}},
                                         BadNetwork{"Losing", {.loss = 0.2}},
                                         BadNetwork{"Mobile", {0.15, 0.3, 0.2, 3}}),
                         [](const auto& info) { return info.param.name; });

TEST(SessionEngine, LosesNoTimeBesidesTheWaitForAnAcknowledgement) {
  constexpr int kCount = 20000;
  for (const double loss : {0.0, 0.05, 0.15}) {
    SimulatedSession session({.loss = loss, .delay = 0.05});
    session.logInAndWait();
    const double start = session.clock.uptime();
    for (int i = 0; i < kCount; ++i) session.addRequest(i);
    session.runUntil([&] { return session.successes.size() + session.failures.size() == kCount; });
    const double mean = (session.clock.uptime() - start) / kCount;
    const double p = 1 - (1 - loss) * (1 - loss);
    EXPECT_NEAR(mean / (0.1 + 2.0 * p / (1 - p)), 1, 0.05) << loss;
  }
}

TEST(SessionEngine, ComesBackAfterThirtySecondsWithoutNetwork) {
  SimulatedSession session;
  session.logInAndWait();
  session.network.loss = 1;
  for (int i = 0; i < 3; ++i) session.addRequest(i);
  session.run(30);
  EXPECT_EQ(session.failures, (std::map<int, int>{{0, 1}})) << "the one in flight was given up";
  session.network.loss = 0;
  session.run(10);
  EXPECT_EQ(session.server.logins, 2);
  EXPECT_EQ(session.engine.state(), 3);
  EXPECT_EQ(session.successes, (std::map<int, int>{{1, 1}, {2, 1}}));
  EXPECT_EQ(session.failures.size(), 1u);
}

TEST(SessionEngine, TriesLongerAndLongerApartAndLeavesNoRequestOpen) {
  SimulatedSession session;
  session.logInAndWait();
  session.server.isDown = true;
  session.addRequest(0);
  session.addRequest(1);
  session.run(22 + 22 + 1);
  EXPECT_EQ(session.failures.size(), 2u);
  // Each login takes 22 s to fail; then 2, 5, 15, 30, 30 seconds pass.
  session.run(22 * 4 + 2 + 5 + 15 + 30 + 28);
  EXPECT_THAT(session.loginFailures, ElementsAre(1, 2, 3, 4));
  session.isOnline = false;
  session.run(600);
  EXPECT_EQ(session.loginFailures.size(), 4) << "nothing is tried without network";
  session.isOnline = true;
  session.server.isDown = false;
  session.run(1);
  EXPECT_EQ(session.engine.state(), 3);
}

TEST(SessionEngine, LogsInAgainWhenTheServerHasForgottenTheSession) {
  SimulatedSession session;
  session.logInAndWait();
  session.server.restart();
  session.addRequest(0);
  session.run(5);
  EXPECT_EQ(session.server.logins, 2);
  EXPECT_EQ(session.successes, (std::map<int, int>{{0, 1}}));
  EXPECT_THAT(session.states, ElementsAre(1, 3, 0, 1, 3));
}

TEST(SessionEngine, WritesIntoNoSessionThatTheServerMayHaveSilentlyForgotten) {
  SimulatedSession session;
  session.engine.setCommands([] {
    CommandTable commands = CommandTable::imServer();
    commands.forcedLogin = -1;
    return commands;
  }());
  session.server.tellsStrangers = false;
  session.logInAndWait();
  session.run(5);
  session.server.restart();
  session.addRequest(0, 3000);
  session.run(30);
  EXPECT_EQ(session.successes, (std::map<int, int>{{0, 1}}));
  EXPECT_EQ(session.server.received, QList{bodyOf(0, 3000)});
  EXPECT_EQ(session.server.logins, 2);
}

TEST(SessionEngine, RepeatsInANewSessionOnlyWhatDoesNoHarmTwice) {
  constexpr quint16 kText = 74, kNewGroup = 133;
  for (const quint16 cmd : {kText, kNewGroup}) {
    SimulatedSession session;
    session.logInAndWait();
    session.addRequest(0, 4, cmd);
    session.addRequest(1, 4, cmd);  // has not left
    session.logIn();
    session.run(1);
    EXPECT_EQ(session.failures.size(), cmd == kNewGroup ? 1u : 0u);
    EXPECT_EQ(session.successes.size(), cmd == kNewGroup ? 1u : 2u);

    // This one the server has refused, since it knows nothing of the session.
    session.server.restart();
    session.addRequest(2, 4, cmd);
    session.run(5);
    EXPECT_EQ(session.successes[2], 1);
  }
}

// The server has taken it, but its acknowledgement was lost with the way there. Then it has forgotten the
// next session before the request came once more.
TEST(SessionEngine, KnowsThatARequestMayHaveArrivedInAnEarlierSession) {
  for (const int size : {4, 3000}) {
    SimulatedSession session;
    session.logInAndWait();
    session.addRequest(0, size);
    session.runUntil([&] { return !session.server.received.isEmpty(); });
    session.logIn();
    session.runUntil([&] { return session.engine.state() == 3; });
    session.server.restart();
    session.mayConnect = false;
    session.run(60);
    EXPECT_EQ(session.failures, (std::map<int, int>{{0, 1}}));
    EXPECT_EQ(session.doubtfulCommands, QList<quint16>{74});
  }
}

TEST(SessionEngine, TakesAnAnswerThatIsFasterThanWhoeverQueuedTheLogin) {
  SimulatedSession session;
  session.server.send = [&session](const QByteArray& datagram) {
    session.engine.receive(datagram);
    session.engine.expectLogin();
  };
  session.logIn();
  session.run(1);
  EXPECT_THAT(session.states, ElementsAre(1, 3));

  // A login that nobody has queued has failed.
  session.engine.beginLogin();
  session.engine.expectLogin();
  EXPECT_EQ(session.engine.state(), 0);
}

TEST(SessionEngine, StaysOutAfterALogoutOfTheServerAndARefusedLogin) {
  SimulatedSession session;
  session.logInAndWait();
  session.addRequest(0, 4, 0);  // an unknown command that the server never acknowledges
  session.server.acknowledges = false;
  session.server.push(5, QByteArray(4, '\5'));
  session.run(300);
  EXPECT_EQ(session.engine.state(), 0);
  EXPECT_EQ(session.server.logins, 1);
  EXPECT_EQ(session.records.size(), 1);
  EXPECT_EQ(session.failures.size(), 1u) << "no request stays open";

  session.server.acknowledges = true;
  session.logInAndWait();
  for (const char code : {1, 2}) session.server.push(5, QByteArray(3, '\0') + code);
  session.run(1);
  EXPECT_EQ(session.engine.state(), 3) << "no logout";

  session.server.answerToLogin = 0;
  session.logIn();
  session.run(300);
  EXPECT_EQ(session.engine.state(), 0);
  EXPECT_EQ(session.server.logins, 3);
}

TEST(SessionEngine, IgnoresDatagramsThatAreNotOfItsSession) {
  SimulatedSession session;
  session.logInAndWait();
  session.addRequest(0);
  session.sent.clear();
  session.states.clear();
  const QByteArray body(4, '\5');
  QByteArray strange = Messagex::messageWithCMD(5, 16).toData() + body;
  const struct {
    quint16 cmd;
    quint16 length;
    quint32 sessionId;
  } cases[] = {{5, 16, 99}, {110, 16, 99},        {0, 16, 99},
               {4, 16, 99}, {74, 15, 0x01020301}, {271, 16, 0x01020301}};
  for (auto& each : cases) {
    QByteArray datagram = Messagex{each.length, each.cmd, 1, each.sessionId}.toData() + body;
    session.engine.receive(datagram);
    session.engine.receive(datagram.left(11));
  }
  EXPECT_THAT(session.sent, IsEmpty());
  EXPECT_THAT(session.states, IsEmpty());
  EXPECT_THAT(session.records, IsEmpty());
}

TEST(SessionEngine, BeatsWhileNothingElseIsSaid) {
  SimulatedSession session;
  session.server.securityCode = "2309737967";
  session.logInAndWait();
  for (int i = 1; i < 9; ++i) session.addRequest(i);
  session.run(1);
  session.sent.clear();
  session.run(29.5);
  EXPECT_THAT(session.sent, ElementsAre(QByteArray::fromHex("000c000789abcde601020301")));
  session.run(3000);
  EXPECT_EQ(session.engine.state(), 3);
  EXPECT_EQ(session.sent.size(), 101) << "each beat is answered";
  session.server.isDown = true;
  session.run(30 + 22);
  EXPECT_THAT(session.failedCommands, IsEmpty()) << "a lost heartbeat is nobody's request";
  EXPECT_EQ(session.engine.state(), 1);
}

TEST(SessionEngine, GoesOnWithTheNextRequestWhenTheServerRefusesOne) {
  SimulatedSession session;
  session.logInAndWait();
  session.server.acknowledges = false;
  session.addRequest(0, 3000);
  session.addRequest(1);
  session.run(10);
  session.server.push(118, {});  // the server is there
  session.run(11);
  session.server.acknowledges = true;
  session.run(3);
  EXPECT_EQ(session.failures, (std::map<int, int>{{0, 1}}));
  EXPECT_EQ(session.successes, (std::map<int, int>{{1, 1}}));
  EXPECT_EQ(session.server.received, QList{bodyOf(1, 4)});
  EXPECT_EQ(session.server.logins, 1);
}

TEST(SessionEngine, FailsWhatItDropsButNeverALogout) {
  SimulatedSession session;
  session.logInAndWait();
  session.server.acknowledges = false;
  for (int i = 0; i < 3; ++i) session.addRequest(i);
  session.addRequest(3, 4, 5);
  session.engine.dropCurrent();
  EXPECT_EQ(session.failures, (std::map<int, int>{{0, 1}}));
  session.engine.clear();
  EXPECT_EQ(session.failures, (std::map<int, int>{{0, 1}, {1, 1}, {2, 1}}));
  session.engine.dropCurrent();
  EXPECT_EQ(session.failedCommands.size(), 3);
}

TEST(SessionEngine, TriesAgainWhenALoginIsDropped) {
  for (const auto drop : {&SessionEngine::clear, &SessionEngine::dropCurrent}) {
    SimulatedSession session;
    session.logInAndWait();
    session.server.isDown = true;
    session.addRequest(0);
    session.runUntil([&] { return session.engine.state() == session_state::kConnecting; });
    (session.engine.*drop)();
    session.server.isDown = false;
    session.run(5);
    EXPECT_EQ(session.engine.state(), session_state::kConnected);
  }
}

TEST(SessionEngine, EndsItsSessionWithItsOwnLogout) {
  SimulatedSession session;
  session.logInAndWait();
  session.addRequest(0, 4, 5);
  session.run(600);
  EXPECT_EQ(session.successes, (std::map<int, int>{{0, 1}}));
  EXPECT_EQ(session.engine.state(), 0);
  EXPECT_EQ(session.server.logins, 1);
}

namespace {

QByteArray packet(quint16 cmd, quint32 number, quint32 sessionId, int bodySize = 0) {
  return Messagex{quint16(Messagex::kSize + bodySize), cmd, number, sessionId}.toData() +
         QByteArray(bodySize, '\0');
}

// An engine that has logged in to the mail server, with session 7.
void logInToMailServer(SimulatedSession& session) {
  session.engine.setCommands(CommandTable::mailServer());
  session.engine.beginLogin();
  OutgoingPacket login;
  login.cmd = 10;
  login.pieces = {packet(10, 0, 0)};
  session.engine.add(std::move(login));
  QByteArray result = packet(11, 5, 7, 16);
  result[15] = 1;
  session.engine.receive(result);
  session.run(0.001);
  ASSERT_EQ(session.engine.state(), 3);
  session.sent.clear();
  session.states.clear();
}

}  // namespace

TEST(SessionEngine, AcknowledgesEachCommandInItsForm) {
  SimulatedSession session;
  session.server.securityCode = "2309737967";
  session.logInAndWait();
  session.sent.clear();
  session.engine.receive(packet(74, 9, 0x01020301));
  session.engine.receive(packet(118, 10, 0x01020301));
  EXPECT_THAT(session.sent,
              ElementsAre(QByteArray::fromHex("001800d089abcde601020301") + QByteArray(12, '\0'),
                          QByteArray::fromHex("000c000089abcde501020301")));

  SimulatedSession mail;
  logInToMailServer(mail);
  mail.engine.receive(packet(17, 9, 7, 4));
  EXPECT_EQ(mail.sent, QList{QByteArray::fromHex("001800000000000900000007") + QByteArray(12, '\0')});
}

TEST(SessionEngine, HearsAMailServerThatHasLostTheSessionAskForALogin) {
  SimulatedSession session;
  logInToMailServer(session);
  session.engine.receive(packet(8, 1, 99));
  EXPECT_THAT(session.sent, IsEmpty());
  // It counts anew, and begins with the number that its login result had.
  for (int time = 0; time < 2; ++time) session.engine.receive(packet(10, 5, 99));
  EXPECT_EQ(session.sent, (QList{packet(0, 5, 7), packet(0, 5, 7)}));
  EXPECT_EQ(session.records.size(), 1);
}

TEST(SessionEngine, ReturnsToTheMailServerUnlessItWantedToLeave) {
  for (const bool wantsToLeave : {false, true}) {
    SimulatedSession session;
    session.server.isDown = true;
    logInToMailServer(session);
    if (wantsToLeave) session.addRequest(0, 4, 21);
    session.engine.receive(packet(22, 9, 7, 4));
    session.run(1);
    EXPECT_THAT(session.states,
                wantsToLeave ? ElementsAre(0) : testing::Matcher<QList<int>>(ElementsAre(0, 1)));
  }
}
