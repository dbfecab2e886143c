#include "platform/base/manual_clock.h"
#include "service/loopback_client.h"
#include "service/sessions/loopback_network.h"

#include "directory/records/organisation/domains_detail_info_vo.h"
#include "directory/records/people/contact_select_multiple.h"
#include "directory/records/people/contact_select_single_result.h"
#include "directory/records/people/contact_select_single_vo.h"
#include "directory/records/public_groups/group_add_member_notify.h"
#include "directory/records/public_groups/group_add_vo.h"
#include "directory/records/public_groups/group_create.h"
#include "directory/records/public_groups/group_select_result_vo.h"
#include "directory/records/public_groups/group_select_vo.h"
#include "directory/records/public_groups/group_trans_ack.h"
#include "protocol/codec/records/message_ack.h"
#include "protocol/session/check_connect_operation.h"
#include "store/records/messages/base_chat_recv_vo.h"
#include "store/records/sync/message_get.h"
#include "store/records/sync/message_status_sync.h"
#include "store/records/sync/message_sync_request.h"
#include "store/records/sync/read_state_set.h"

#include <gtest/gtest.h>

namespace {

class LoopbackTest : public testing::Test {
 protected:
  LoopbackTest() {
    SessionContext::setNetWorkStatus(1);
    chenmo = LoopbackClient::make(kPXWServerContext, "chenmo");
    linyue = LoopbackClient::make(kWServerContext, "linyue");
  }
  ~LoopbackTest() override {
    CheckConnectOperation::setIsCanAutoConnect(false);
    CheckConnectOperation::setCurrentUser({});
    chenmo->context.cancelAndWait();
    linyue->context.cancelAndWait();
    ManualClock::settle();
  }

  quint32 idOf(const QString& account) const {
    return service.organisation.personWithAccount(account + '@' + Organisation::kDomain)->id;
  }
  void sendText(LoopbackClient& from, const QString& to, const QString& text) {
    from.send<BaseChatSendVo>(74, [&](BaseChatSendVo& record) {
      record.type = 1;
      record.recverIds = {idOf(to)};
      record.context = text;
    });
  }

  ManualClock clock;
  LoopbackService service;
  LoopbackNetwork network{service};
  std::shared_ptr<LoopbackClient> chenmo, linyue;
};

QStringList textsOf(const LoopbackClient& client) {
  QStringList texts;
  for (const auto& chat : client.all<BaseChatRecvVo>()) texts.append(chat->context);
  return texts;
}

}  // namespace

TEST_F(LoopbackTest, TwoPeopleExchangeTenThousandTextsWithoutLosingOne) {
  constexpr int kEach = 5000;
  chenmo->logIn();
  linyue->logIn();
  clock.advance(1);
  network.fate = LoopbackNetwork::badWeather(0.02, 0.1, 0.05);
  QStringList expected;
  for (int i = 0; i < kEach; ++i) {
    expected.append(QString("第 %1 条").arg(i));
    sendText(*chenmo, "linyue", expected.last());
    sendText(*linyue, "chenmo", expected.last());
  }
  for (int minute = 0; minute < 60 && chenmo->successes + linyue->successes < 2 * kEach; ++minute)
    clock.advance(60);
  clock.advance(60);
  EXPECT_EQ(chenmo->successes, kEach);
  EXPECT_EQ(linyue->successes, kEach);
  EXPECT_EQ(textsOf(*linyue), expected);
  EXPECT_EQ(textsOf(*chenmo), expected);
}

TEST_F(LoopbackTest, HandsOutWhatWasMissed) {
  service.im.post().onDelivery = nullptr;  // nobody answers for her
  chenmo->logIn();
  clock.advance(1);
  sendText(*chenmo, "linyue", "早");
  sendText(*chenmo, "linyue", "会议改到下午了");
  clock.advance(1);

  linyue->logIn();
  clock.advance(1);
  const auto ask = [&](quint64 above) {
    linyue->send<MessageSyncRequest>(211, [&](MessageSyncRequest& request) {
      request.mRecvSidHigh = quint32(above >> 32);
      request.mRecvSidLow = quint32(above);
    });
    clock.advance(1);
    return linyue->last<MessageListSync>();
  };
  const auto list = ask(0);
  ASSERT_TRUE(list);
  ASSERT_EQ(list->messageListSyncType.size(), 1);
  ASSERT_EQ(list->messageListSyncType[0].chats.size(), 1);
  const MessageChat& chat = list->messageListSyncType[0].chats[0];
  EXPECT_EQ(chat.personId, idOf("chenmo"));
  ASSERT_EQ(chat.sids.size(), 2);
  EXPECT_EQ(ask(chat.sids[0].recvSid)->messageListSyncType[0].chats[0].sids.size(), 1);

  linyue->received.clear();
  linyue->send<MessageStatusSync>(213, [&](MessageStatusSync& request) {
    request.recvSids = {chat.sids[0].recvSid, chat.sids[1].recvSid};
  });
  clock.advance(1);
  const auto messages = linyue->all<MessageGet>();
  ASSERT_EQ(messages.size(), 2);
  EXPECT_EQ(std::static_pointer_cast<BaseChatRecvVo>(messages[1]->message)->context, "会议改到下午了");
  ASSERT_EQ(linyue->received.size(), 3);
  EXPECT_EQ(linyue->received.last()->cmd(), 123);
}

TEST_F(LoopbackTest, AnswersWhatAClientAsksWhenItComesUp) {
  chenmo->logIn();
  clock.advance(1);
  const struct {
    quint16 request;
    quint16 answer;
    int count = 1;
  } requests[] = {{67, 68},   {78, 79},   {104, 105}, {124, 125},  {151, 152}, {168, 169},
                  {176, 177}, {186, 187}, {217, 218}, {57, 58, 4}, {94, 95},   {88, 89}};
  for (const auto& [request, answer, count] : requests) {
    SCOPED_TRACE(request);
    chenmo->received.clear();
    chenmo->send<MessageAck>(request, [](MessageAck&) {});
    clock.advance(1);
    ASSERT_EQ(chenmo->received.size(), count);
    EXPECT_EQ(chenmo->received.last()->cmd(), answer);
  }

  chenmo->send<ContactSelectSingleVo>(82, [](ContactSelectSingleVo&) {});
  chenmo->send<ContactSelectMultiple>(80, [](ContactSelectMultiple& request) {
    request.type = 1;
    request.mKey = QList<quint16>(23, 256);
  });
  clock.advance(1);
  const auto card = chenmo->last<ContactSelectSingleResult>();
  ASSERT_TRUE(card);
  EXPECT_EQ(card->name, "陈默");
  const auto company = chenmo->last<DomainsDetailInfoVo>();
  ASSERT_TRUE(company);
  EXPECT_EQ(company->domains[0].personVos.size(), 10 + 32);
}

TEST_F(LoopbackTest, AColleagueAnswersByTheScript) {
  service.colleague.script = {{"在吗", "在的"}};
  service.colleague.smallTalk = QStringList{"收到"};
  chenmo->logIn();
  clock.advance(1);
  sendText(*chenmo, "suqing", "苏晴，在吗？");
  sendText(*chenmo, "suqing", "图已经发你了");
  sendText(*chenmo, "linyue", "林总早");
  clock.advance(3);
  EXPECT_EQ(textsOf(*chenmo), (QStringList{"在的", "收到", "收到"}));

  linyue->logIn();
  clock.advance(1);
  sendText(*chenmo, "linyue", "有空吗？");
  clock.advance(3);
  EXPECT_EQ(textsOf(*chenmo).size(), 3) << "who signs in speaks for herself";

  // The members of a conversation of several are those whom its last text names.
  chenmo->send<BaseChatSendVo>(74, [&](BaseChatSendVo& record) {
    record.type = 2;
    record.recverIds = {idOf("suqing"), 1, idOf("suqing"), idOf("linyue")};
    record.atInfos = {{{0, idOf("suqing")}}};
    record.context = " 在吗";
  });
  clock.advance(3);
  EXPECT_EQ(textsOf(*chenmo).value(3), "在的");
  EXPECT_TRUE(linyue->last<BaseChatRecvVo>()->recverIds.contains(idOf("chenmo")));
}

TEST_F(LoopbackTest, APublicGroupBringsTextsToItsMembersOnly) {
  chenmo->logIn();
  linyue->logIn();
  clock.advance(1);
  chenmo->send<GroupCreate>(133, [](GroupCreate& group) { group.name = "读书会"; });
  clock.advance(1);
  const auto created = chenmo->last<GroupTransAck>();
  ASSERT_TRUE(created);
  ASSERT_EQ(created->state, 0);

  const auto write = [&](LoopbackClient& client, const QString& text) {
    client.send<BaseChatSendVo>(74, [&](BaseChatSendVo& record) {
      record.type = 5;
      record.recverIds = {created->sid};
      record.context = text;
    });
    clock.advance(1);
  };
  write(*linyue, "让我进来");
  EXPECT_TRUE(textsOf(*chenmo).isEmpty());

  chenmo->send<GroupAddVo>(142, [&](GroupAddVo& invitation) {
    invitation.sid = created->sid;
    invitation.personIds = {idOf("suqing")};  // who never signs in and accepts at once
  });
  clock.advance(1);
  EXPECT_TRUE(chenmo->last<GroupAddMemberNotify>());
  chenmo->send<GroupSelectVo>(131, [](GroupSelectVo&) {});
  clock.advance(1);
  const auto list = chenmo->last<GroupSelectResultVo>();
  ASSERT_TRUE(list);
  ASSERT_TRUE(list->groupInfos[0].detail);
  EXPECT_EQ(list->groupInfos[0].detail->partnerIds.size(), 2);
}

TEST_F(LoopbackTest, LetsNobodyInWithAWrongPassword) {
  chenmo->setPassword("wrong");
  chenmo->logIn();
  clock.advance(5);
  EXPECT_EQ(chenmo->context.sessionId(), 0u);
  EXPECT_TRUE(service.im.sessionsOf(idOf("chenmo")).isEmpty());
}

TEST_F(LoopbackTest, AfterARestartClientsComeBack) {
  CheckConnectOperation::setCurrentUser([this] { return chenmo->user(); });
  CheckConnectOperation::setIsCanAutoConnect(true);
  chenmo->logIn();
  clock.advance(1);
  service.restart();
  sendText(*chenmo, "linyue", "还在吗");
  clock.advance(5);
  EXPECT_EQ(chenmo->successes, 1);
  EXPECT_EQ(service.im.sessionsOf(idOf("chenmo")).size(), 1);
}

TEST_F(LoopbackTest, WhatItTellsOfThePastIsKnownToClientsOfAnEarlierStart) {
  const auto told = [this](LoopbackService& service) {
    service.tellHistory();
    QList<quint64> ids;
    for (const auto& group : service.im.post().list(idOf("linyue"), 0).messageListSyncType) {
      for (const MessageChat& chat : group.chats) {
        ids.append(chat.chatId);
        for (const MessageSID& message : chat.sids) ids.append(message.recvSid);
      }
    }
    return ids;
  };
  const auto before = told(service);
  EXPECT_GT(before.size(), 5);
  clock.advance(3600);
  LoopbackService next;
  EXPECT_EQ(told(next), before);
  EXPECT_GT(next.im.post().nextId(), *std::ranges::max_element(before));
}

TEST_F(LoopbackTest, WhatWasReadOnAnotherDeviceHoldsNothingUp) {
  linyue.reset();  // in her place his other device
  linyue = LoopbackClient::make(kWServerContext, "chenmo");
  chenmo->logIn();
  linyue->logIn();
  clock.advance(1);
  chenmo->send<ReadStateSet>(
      215, [this](ReadStateSet& read) { read.addReadStateWithType(1, idOf("suqing"), 0, 77); });
  sendText(*chenmo, "suqing", "看到了");
  clock.advance(1);
  const auto read = linyue->last<ReadStateSet>();
  ASSERT_TRUE(read);
  EXPECT_EQ(read->readStates.at(0).chatReadStates.at(0).recvSid, 77u);
  EXPECT_EQ(textsOf(*linyue), QStringList{"看到了"});
}

TEST_F(LoopbackTest, AListTellsWhatIsKeptAndWhoHasReadIt) {
  const auto write = [this] {
    BaseChatSendVo text;
    text.type = 1;
    text.recverIds = {idOf("linyue")};
    text.context = "早";
    service.im.chat().sendText(idOf("chenmo"), text);
  };
  service.im.post().writeHistory(write);
  write();
  for (const auto& [person, readState] : {std::pair("linyue", 0u), std::pair("chenmo", 1u)}) {
    SCOPED_TRACE(person);
    const MessageListSync list = service.im.post().list(idOf(person), 0);
    const QList<MessageSID> messages = list.messageListSyncType.at(0).chats.at(0).sids;
    ASSERT_EQ(messages.size(), 2);
    // Clients give up what they have yet to fetch below that id.
    EXPECT_EQ(list.minRecvSid, messages[0].recvSid);
    EXPECT_EQ(messages[0].readState, readState);
  }
}
