#include "platform/base/manual_clock.h"
#include "protocol/codec/records/app_login.h"
#include "protocol/codec/records/login_handle.h"
#include "protocol/codec/records/m_server_login.h"
#include "protocol/codec/records/message_ack.h"
#include "service/loopback_service.h"
#include "support/wire.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QCryptographicHash>

namespace {

using namespace wire;

// A device of 陈默's at one of the servers, which speaks in packets written out by hand and acknowledges
// whatever it gets.
class Device {
 public:
  Device(LoopbackService& service, SessionServer& server, const CommandTable& commands, int port,
         const QByteArray& login)
      : service_(service), port_(quint16(service.routePort() + port)), commands_(commands) {
    service_.receive(port_, login, [this](const QByteArray& datagram) { hear(datagram); });
    for (const auto& person : service.organisation.persons()) {
      for (ClientSession* each : server.sessionsOf(person.id)) {
        if (each->id() == sessionId_) session = each;
      }
    }
    mask_ = Messagex::maskOfSecurityCode(session->securityCode());
    ManualClock::settle();
    heard.clear();
  }
  Device(const Device&) = delete;

  void send(int cmd, const QByteArray& body = {}) {
    packet_ = packet(cmd, ++seqNum_, body);
    repeat();
  }
  void repeat() {
    service_.receive(port_, packet_, [this](const QByteArray& datagram) { hear(datagram); });
    ManualClock::settle();
  }

  ClientSession* session = nullptr;
  QList<int> heard;              // the commands
  QMap<int, QByteArray> bodies;  // the last of each command

 private:
  QByteArray packet(int cmd, quint32 seqNum, const QByteArray& body = {}) const {
    return bytes(S{quint16(12 + body.size())}, S{quint16(cmd)}, seqNum ^ mask_, sessionId_) + body;
  }
  void hear(const QByteArray& datagram) {
    const Messagex header = *Messagex::fastParseWithData(datagram);
    sessionId_ = header.mSessionID;
    heard.append(header.mCmd);
    bodies[header.mCmd] = datagram.sliced(12);
    if (header.mCmd == commands_.acknowledgement) return;
    runOnMain([this, seqNum = header.mSeqNum] {
      service_.receive(port_, packet(commands_.acknowledgement, seqNum),
                       [this](const QByteArray& next) { hear(next); });
    });
  }

  LoopbackService& service_;
  const quint16 port_;
  const CommandTable& commands_;
  QByteArray packet_;
  quint32 sessionId_ = 0, mask_ = 0, seqNum_ = 0;
};

class DevicesTest : public testing::Test {
 protected:
  quint32 idOf(const QString& account) const {
    return service.organisation.personWithAccount(account + '@' + Organisation::kDomain)->id;
  }
  template <class Record>
  QByteArray login(int cmd, const QString& device) {
    Record login;
    login.mLoginId = ++logins_;
    login.setCmd(quint16(cmd));
    login.mUsername = QString("chenmo@") + Organisation::kDomain;
    login.mPassword = QCryptographicHash::hash(LoopbackService::kPassword, QCryptographicHash::Md5).toHex();
    login.divice_id = device;
    login.mSourcetype = 2;
    if constexpr (requires { login.mul_online; }) login.mul_online = 1;
    return login.toData();
  }
  Device atMessages(const QString& name) {
    return {service, service.im, CommandTable::imServer(), 1, login<LoginHandle>(3, name)};
  }
  Device atApps(const QString& name) {
    return {service, service.app, CommandTable::appServer(), 2, login<AppLogin>(30002, name)};
  }
  Device atMail(const QString& name) {
    return {service, service.mail, CommandTable::mailServer(), 3, login<MServerLogin>(10, name)};
  }

  ManualClock clock;
  LoopbackService service;
  const quint32 chenmo = idOf("chenmo"), linyue = idOf("linyue");

 private:
  quint32 logins_ = 0;
};

}  // namespace

TEST_F(DevicesTest, WhatOneDeviceDoesTheOthersHear) {
  const quint32 left = service.im.groups().create("读书会", "", linyue, {chenmo});
  const quint32 dissolved = service.im.groups().create("长跑", "", chenmo, {linyue});
  Device phone = atMessages("phone"), tablet = atMessages("tablet");
  const QByteArray read = bytes(2u, 1u, 1u, linyue, LL{77}, 2u, 1u, linyue, 40u, LL{78});
  const QByteArray friends = bytes(S{3});
  const struct {
    const char* what;
    int cmd;
    QByteArray body;
    int notice;
    QByteArray beginning;
  } deeds[] = {
      {"reads", 215, read, 215, read},
      {"makes a friend", 188, bytes(1u, linyue, 0u, Zeros{196}), 165, friends},
      {"sorts a friend", 184, bytes(2u, 0u, 1u, linyue), 165, friends},
      {"ends a friendship", 192, bytes(3u, linyue, S{0}, Zeros{2}), 165, friends},
      {"makes a group", 133, bytes(4u, S{1}, Fixed{"摄影", 61}, Zeros{769}), 132, bytes(1u)},
      {"leaves a group", 145, bytes(5u, left, 1u, chenmo), 132, bytes(1u, left, S{3})},
      {"dissolves a group", 139, bytes(6u, dissolved), 132, bytes(1u, dissolved, S{2})},
  };
  for (const auto& [what, cmd, body, notice, beginning] : deeds) {
    SCOPED_TRACE(what);
    phone.heard.clear();
    tablet.heard.clear();
    phone.send(cmd, body);
    EXPECT_FALSE(phone.heard.contains(notice));
    EXPECT_EQ(tablet.heard.count(notice), 1);
    EXPECT_EQ(tablet.bodies[notice].left(beginning.size()), beginning);
  }
}

TEST_F(DevicesTest, NoticesOfTheFeedAreReadAndDeletedOnAllDevices) {
  const quint32 post = service.app.feed().post({.authorId = chenmo});
  const quint32 notice = service.app.feed().like(post, linyue) + 1;
  Device phone = atApps("phone"), tablet = atApps("tablet");
  phone.send(30026, bytes(1u, notice));
  EXPECT_EQ(tablet.bodies[30021].mid(4), bytes(notice, 0u));
  phone.send(30028, bytes(2u, 0u, 1u, notice));
  EXPECT_EQ(tablet.bodies[30021].mid(4), bytes(notice, 1u, notice, 3u));
}

TEST_F(DevicesTest, ADeviceThatIsBehindMakesNothingUnread) {
  Device phone = atMessages("phone"), tablet = atMessages("tablet");
  phone.send(215, bytes(1u, 1u, 1u, linyue, LL{77}));
  tablet.send(215, bytes(1u, 1u, 1u, linyue, LL{50}));
  tablet.send(217, bytes(0u));
  EXPECT_EQ(tablet.bodies[218].mid(4), bytes(1u, 1u, 1u, linyue, LL{77}));
}

TEST_F(DevicesTest, ADeviceThatLeftWithoutAGoodbyeIsNoStrangerWhenItComesBack) {
  const Device before = atMessages("phone");
  Device phone = atMessages("phone");
  const QByteArray own = bytes(S{2}, phone.session->id());
  phone.send(94);
  EXPECT_EQ(phone.bodies[95], bytes(1u) + own);
  const Device tablet = atMessages("tablet");
  const QByteArray other = bytes(S{2}, tablet.session->id());
  phone.send(94);
  EXPECT_THAT(phone.bodies[95], testing::AnyOf(bytes(2u) + own + other, bytes(2u) + other + own));
}

// A client takes any answer for a sign that its session is well.
TEST_F(DevicesTest, AnEndedSessionGetsNoAnswersAnyMore) {
  struct {
    Device device;
    int heartbeat;
    QList<int> answers;  // an order to log in, where the server knows one
  } each[] = {{atMessages("phone"), 7, {110}}, {atApps("phone"), 30006, {}}, {atMail("phone"), 12, {10}}};
  for (auto& [device, heartbeat, answers] : each) {
    SCOPED_TRACE(heartbeat);
    device.send(heartbeat);
    EXPECT_EQ(device.heard.size(), 1);
    device.session->end();
    device.heard.clear();
    device.repeat();
    EXPECT_THAT(device.heard, testing::ElementsAreArray(answers));
    device.heard.clear();
    device.send(heartbeat);
    EXPECT_THAT(device.heard, testing::ElementsAreArray(answers));
  }
}

// An order to log in would bring him back, and send away whoever has taken his place.
TEST_F(DevicesTest, WhoIsSentAwayWhileHeAsksForSomethingHearsOnlyThat) {
  Device phone = atMessages("phone");
  MessageAck order;
  order.setCmd(5);
  order.mAck = 8;
  phone.session->dismiss(order);
  phone.send(94);
  EXPECT_EQ(phone.heard, QList<int>{5});
  phone.repeat();
  EXPECT_EQ(phone.heard.last(), 110);
}

TEST_F(DevicesTest, WhoLeavesHearsThatHeMay) {
  struct {
    Device device;
    int logout;
    QList<int> answers;
  } each[] = {{atMessages("phone"), 5, {0, 0}},
              {atApps("phone"), 30004, {30001, 30001}},
              {atMail("phone"), 21, {0, 22, 0}}};
  for (auto& [device, logout, answers] : each) {
    SCOPED_TRACE(logout);
    device.send(logout);
    device.repeat();  // the first answer was lost
    EXPECT_EQ(device.heard, answers);
    EXPECT_TRUE(device.session->isOver());
  }
  service.mail.deliver(chenmo, "财务部", "报销", "已到账");
  EXPECT_TRUE(atMail("phone").bodies.contains(20)) << "nobody was there to be told";
}
