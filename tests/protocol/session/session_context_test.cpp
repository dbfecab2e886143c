#include "protocol/session/session_context.h"

#include "platform/base/delegate.h"
#include "platform/base/thread_manager.h"
#include "protocol/codec/records/message_ack.h"
#include "protocol/codec/records/message_none_sid.h"
#include "protocol/codec/records/message_trans_ack2.h"
#include "protocol/session/check_connect_operation.h"
#include "protocol/session/dispatch/ws_recv_operation_factory.h"
#include "protocol/session/engine/command_table.h"
#include "protocol/session/session_context_controller.h"
#include "protocol/session/simulated_servers.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class User final : public SessionUser {
 public:
  QString name() const override { return "li.ming"; }
  QString password() const override { return password_; }
  void setPassword(const QString& password) override { password_ = password; }

 private:
  QString password_;
};

// A screen and a service in one, which write down what they are told.
class Witness : public ServiceObject, public std::enable_shared_from_this<Witness> {
 public:
  Witness() {
    answer(123, &Witness::offlineMsgEnd);
    answer(121, &Witness::prohibited);
    answer(181, &Witness::groupingChanged);
    answer(21, &Witness::chatJoined);
    delegate.willChangeConnectState = [this](SessionContext& context, int state) {
      EXPECT_TRUE(MainQueue::isMainThread());
      states.append(state);
      seenStates.append(context.connectState());
    };
    delegate.didLoginWithResult = [this](SessionContext&, auto&) {
      events << "login";
      return acceptsLogin;
    };
    delegate.didRecvDataHandle = [this](SessionContext&, auto&, quint16 cmd) {
      events << QString("received %1").arg(cmd);
    };
    delegate.didHandleRecvData = [this](SessionContext&, auto&, quint16 cmd) {
      events << QString("handled %1").arg(cmd);
    };
    delegate.sendFailWithDataHandle = [this](SessionContext&, auto&, quint16 cmd) {
      events << QString("failed %1").arg(cmd);
    };
  }
  void offlineMsgEnd() { ++handled; }
  void prohibited() { ++prohibitions; }
  void groupingChanged(const std::shared_ptr<MessageTransAck2>& result) { transid = result->transid; }
  void chatJoined(const std::shared_ptr<BareHeader>&, double recvTime) { joinedAt = recvTime; }

  SessionContextDelegate delegate;
  QStringList events;
  QList<int> states, seenStates;
  bool acceptsLogin = true;
  std::atomic<int> handled{0}, prohibitions{0};
  std::atomic<quint32> transid{0};
  std::atomic<double> joinedAt{-1};
};

class SessionContextTest : public testing::Test {
 protected:
  SessionContextTest()
      : context(SessionContext::contextWithIdentifier(
            testing::UnitTest::GetInstance()->current_test_info()->name())) {
    SessionContext::setNetWorkStatus(1);
    network.add(1, server);
    context.configure(CommandTable::imServer(), WSRecvOperationFactory::operationWithCmd, {witness},
                      [this](SessionContext& own, const SessionUserPtr&, bool) {
                        EXPECT_TRUE(MainQueue::isMainThread());
                        own.setHost("server");
                        own.setPort(1);
                        auto login = std::make_shared<MessageAck>();
                        login->mMessage = Messagex::messageWithCMD(3);
                        login->mAck = ++logins;
                        own.sendList().addObject(login,
                                                 [&own] { own.sendList().resetMutiplyPacktLocation(); });
                      });
    context.addDelegate(delegateOf(witness.get(), &Witness::delegate));
    context.addDelegate(delegateOf(witness.get(), &Witness::delegate));
  }
  ~SessionContextTest() override {
    CheckConnectOperation::setIsCanAutoConnect(false);
    context.cancelAndWait();
    ManualClock::settle();
    context.configure(CommandTable::imServer(), nullptr, {}, nullptr);  // contexts outlive their tests
  }

  void logIn() {
    context.loginWithUserInfo(user, false);
    clock.advance(0.1);
    witness->events.clear();
  }
  std::shared_ptr<MessageAck> request(quint16 cmd) {
    auto record = std::make_shared<MessageAck>();
    record->mMessage = Messagex::messageWithCMD(cmd);
    return record;
  }

  ManualClock clock;
  SimulatedServer server;
  SimulatedServers network;
  SessionContext& context;
  std::shared_ptr<User> user = std::make_shared<User>();
  std::shared_ptr<Witness> witness = std::make_shared<Witness>();
  quint32 logins = 0;
};

}  // namespace

TEST_F(SessionContextTest, LogsInAndTellsItsDelegatesOnMain) {
  context.loginWithUserInfo(user, false);
  clock.advance(0.1);
  EXPECT_EQ(user->password(), "1");
  EXPECT_THAT(witness->states, ElementsAre(1, 3));
  EXPECT_EQ(witness->seenStates.last(), 3);
  EXPECT_EQ(witness->events, QStringList{"login"});
  EXPECT_EQ(context.sessionId(), server.sessionId);
  context.removeDelegate(delegateOf(witness.get(), &Witness::delegate));
  context.setConnectState(2);
  clock.advance(0.1);
  EXPECT_EQ(context.connectState(), 2);
  EXPECT_EQ(witness->states.size(), 2);
}

TEST_F(SessionContextTest, BringsWhatWasWrittenLastToItsServerBeforeTheProgramEnds) {
  logIn();
  std::atomic<bool> hasEnded{false};
  const auto end = [&] {
    hasEnded = false;
    ThreadManager::executeInBackgroundWithBlock([&] {
      SessionContextController::finishSending(context);
      hasEnded = true;
    });
  };
  const auto server = std::exchange(network.ports[1], [](auto&, auto&) {});
  bool hasArrived = false;
  context.sendList().addObject(request(7), [&](auto&) { hasArrived = true; }, {});
  end();
  clock.advance(1);
  EXPECT_FALSE(hasEnded) << "its datagram was lost";
  network.ports[1] = server;
  clock.advance(1.5);
  EXPECT_TRUE(hasArrived);
  EXPECT_TRUE(hasEnded);

  hasArrived = hasEnded = false;
  network.ports[1] = [&](auto& datagram, auto& answer) {
    server(datagram, answer);
    if (hasEnded.exchange(true)) return;
    SessionContextController::finishSending(context);
    EXPECT_TRUE(hasArrived) << "it would be taken for lost at the next start";
  };
  context.sendList().addObject(request(7), [&](auto&) { hasArrived = true; }, {});
  clock.advance(0.1);
  EXPECT_TRUE(hasEnded);

  network.ports.clear();
  context.sendList().addObject(request(7));
  end();
  clock.advance(5.1);
  EXPECT_TRUE(hasEnded) << "nobody waits long for a server that is silent";
  end();
  context.setConnectState(SessionContext::kNotConnected);
  clock.advance(0.1);
  EXPECT_TRUE(hasEnded) << "nor where there is no session";
}

TEST_F(SessionContextTest, GivesAChatMessageItsIdsAlsoWhenTheServerSendsNone) {
  logIn();
  std::shared_ptr<MessageNoneSid> ids;
  bool isHeader = false;
  context.sendList().addObject(
      request(74), [&](auto& record) { ids = std::dynamic_pointer_cast<MessageNoneSid>(record); }, {});
  context.sendList().addObject(
      request(78), [&](auto& record) { isHeader = !std::dynamic_pointer_cast<MessageNoneSid>(record); }, {});
  clock.advance(0.1);
  ASSERT_TRUE(ids);
  EXPECT_EQ(ids->serverTime, quint32(clock.since1970()));
  EXPECT_TRUE(isHeader);
}

TEST_F(SessionContextTest, RefusesEverythingWithoutNetwork) {
  logIn();
  SessionContext::setNetWorkStatus(0);
  int failures = 0;
  bool didStep = false;
  context.sendList().addObject(request(74), {}, [&] { ++failures; });
  context.sendList().addObject(request(78), [&] { didStep = true; });
  EXPECT_EQ(failures, 0) << "never inside the call";
  clock.advance(0.1);
  EXPECT_EQ(failures, 1);
  EXPECT_FALSE(didStep);
  EXPECT_EQ(witness->events, (QStringList{"failed 74", "failed 78"}));
  context.socketManager().closeSocket();
  clock.advance(0.1);
  EXPECT_EQ(context.connectState(), 0);
  EXPECT_EQ(logins, 1u);
}

TEST_F(SessionContextTest, RunsHandlersOnlyWhenNeitherALoginNorAnybodyElseHoldsThem) {
  logIn();
  server.push(123, {});
  clock.advance(0.1);
  EXPECT_EQ(witness->handled, 1);
  EXPECT_EQ(witness->events, (QStringList{"received 123", "handled 123"}));

  context.pauseServiceQueue();
  server.push(123, {});
  server.push(121, {});
  clock.advance(0.1);
  logIn();  // its answer must not open the queue for others
  server.push(123, {});
  clock.advance(0.1);
  EXPECT_EQ(context.connectState(), 3);
  EXPECT_EQ(witness->handled, 1);
  EXPECT_EQ(witness->prohibitions, 0);
  context.resumeServiceQueue();
  clock.advance(0.1);
  EXPECT_EQ(witness->handled, 3);
  EXPECT_EQ(witness->prohibitions, 1);
}

TEST_F(SessionContextTest, HandsEachRecordToTheServiceThatAnswersItsMessage) {
  logIn();
  const std::pair<quint16, QByteArray> packets[] = {
      {181, QByteArray::fromHex("000000070000000000000000")},
      {21, {}},
      {183, QByteArray::fromHex("00")},  // too short for its record
  };
  for (auto& [cmd, body] : packets) {
    server.push(cmd, body);
    clock.advance(0.1);
  }
  EXPECT_EQ(witness->transid, 7u);
  EXPECT_EQ(witness->joinedAt, 0);
  EXPECT_EQ(witness->events, (QStringList{"received 181", "handled 181", "received 21", "handled 21"}));
}

TEST_F(SessionContextTest, TakesNoStateOfARunningSessionFromServicesOnceItHasEnded) {
  logIn();
  context.setConnectState(2);
  clock.advance(0.1);
  EXPECT_EQ(context.connectState(), 2);
  server.push(5, QByteArray(4, '\0'));
  clock.advance(0.1);
  context.setConnectState(3);
  clock.advance(0.1);
  EXPECT_EQ(context.connectState(), 0);
}

TEST_F(SessionContextTest, LogsInAgainOnANewSocketWhenItsOwnIsClosed) {
  logIn();
  EXPECT_EQ(network.connections, 1);
  context.socketManager().closeSocket();
  clock.advance(0.1);
  EXPECT_EQ(network.connections, 2);
  EXPECT_EQ(server.logins, 2);
  EXPECT_EQ(context.connectState(), 3);
}

TEST_F(SessionContextTest, StopsSendingAtOnceAndLeavesNothingOpen) {
  logIn();
  server.acknowledges = false;
  int failures = 0;
  for (int i = 0; i < 2; ++i) context.sendList().addObject(request(78), {}, [&] { ++failures; });
  context.cancelAndWait();
  const double before = clock.uptime();
  clock.advance(21);
  EXPECT_EQ(failures, 0);
  clock.advance(2);
  EXPECT_EQ(failures, 2);
  EXPECT_GT(clock.uptime(), before);
  server.acknowledges = true;
  context.startOperations();
  bool didSucceed = false;
  context.sendList().addObject(request(78), [&](auto&) { didSucceed = true; }, {});
  clock.advance(0.1);
  EXPECT_TRUE(didSucceed);
}

TEST_F(SessionContextTest, BringsItselfUpWhileAutomaticLoginsAreAllowed) {
  CheckConnectOperation::setCurrentUser([this] { return user; });
  CheckConnectOperation::checkAllContextButApp();
  clock.advance(100);
  EXPECT_EQ(logins, 0u);

  CheckConnectOperation::setIsCanAutoConnect(true);
  server.isDown = true;
  CheckConnectOperation::checkAllContextButApp();
  clock.advance(22 + 2 + 22 + 1);
  EXPECT_EQ(logins, 2u) << "without a delegate that answers, the session tries again by itself";
  EXPECT_EQ(witness->events, (QStringList{"failed 3", "failed 3"}));

  QList<int> counts;
  witness->delegate.autoLoginFailCount = [&](SessionContext&, int count) { counts.append(count); };
  clock.advance(5 + 15 + 30);
  EXPECT_THAT(counts, ElementsAre(2, 3, 4));
  EXPECT_EQ(logins, 2u);
  CheckConnectOperation::cancelAndWait();
  clock.advance(100);
  EXPECT_EQ(counts.size(), 3);
}
