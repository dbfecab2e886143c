#include "directory/group_service.h"
#include "directory/organization_service.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/records/message_none_sid.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/items/oa_msg.h"
#include "store/items/validation_chat_detail.h"
#include "store/records/members/temp_chat_answer_handle.h"
#include "store/records/messages/location_rec_vo.h"
#include "store/signed_in_test.h"
#include "support/full_disk.h"
#include "support/wire.h"

#include <thread>

using namespace wire;

namespace {

// What the server sends unasked, written out by hand: through the session and its handlers to the store, the
// sounds and the notices.
class PushedPackets : public SignedInTest {
 protected:
  static constexpr quint32 kTime = 1709640000;
  static constexpr quint32 kChat = 40, kGroup = 500, kStranger = 9000;

  PushedPackets() {
    services.push_back(std::make_shared<OrganizationService>());
    services.push_back(std::make_shared<GroupService>());
    logIn();
    save([&](SaveContext& save) {
      auto* partner = save.first<Person>({"personId = %u", other});
      SingleChat::findOrCreateSingleChatWithPartner(partner, save);
      auto* several = save.create<GroupChat>();
      several->setChatId(kChat);
      several->setCreater(partner);
      several->setPartners({partner});
      auto* group = save.create<PublicGroupChat>();
      group->setChatId(kGroup);
      group->setChatState(1);
      group->setName("登山");
    });
  }

  void push(quint16 cmd, const QByteArray& body = {}) {
    service.im.sessionsOf(user)[0]->push(cmd, body);
    clock.advance(1);
  }
  // With its header, as some kinds stand in a fetched message.
  static QByteArray whole(quint16 cmd, const QByteArray& body) {
    return bytes(S{quint16(12 + body.size())}, S{cmd}, 0u, 0u) + body;
  }
  BaseChat* stored(quint32 recvSid) {
    for (auto* chat : main().find<BaseChat>({"recvSid = %u", recvSid})) {
      if (chat->recentChat()) return chat;
    }
    return nullptr;
  }

  // Each makes one unread message or item of the id `sid`. Live, a packed one has id and time before its
  // body.
  struct Kind {
    const char* name;
    quint16 cmd;
    quint32 fetchedAs;
    bool isPacked;
    quint32 sid;
    QByteArray body;
  };
  QList<Kind> kinds() const {
    const Fixed name{"陈默", 257}, remark{"你好", 193};
    return {
        {"file", 41, 4, false, 101, bytes(0u, 101u, kTime, other, user, 9u, 0u, 5u, Fixed{"a.txt", 1024})},
        {"file to several", 43, 5, true, 102,
         bytes(other, 1u, user, 41u, 2u, other, user, other, kChat, 10u, 0u, 5u, Counted{"b.txt"})},
        {"member added", 21, 6, true, 103, bytes(other, kChat, 2u, other, user, 1u, kStranger)},
        {"member left", 23, 7, false, 104, bytes(0u, 104u, kTime, other, kChat, kStranger)},
        {"broadcast", 17, 8, true, 105,
         bytes(3u, other, 1u, user, 0u, Counted{"1\n放假"}, 1u, 4u, 77u, Counted{"x"})},
        {"reminder", 269, 25, false, 106, bytes(3u, other, 0u, 106u, kTime)},
        {"friend request", 199, 11, false, 107, bytes(0u, 107u, other, 0u, S{1}, remark, Zeros{1}, kTime)},
        {"friend's answer", 201, 11, false, 108, bytes(0u, 108u, other, 0u, S{1}, remark, Zeros{1}, kTime)},
        {"invitation", 237, 17, false, 109,
         bytes(0u, 109u, 1u, kGroup, other, other, name, Fixed{"登山", 61}, Fixed{"", 769}, Zeros{1})},
        {"join request", 238, 17, false, 110, bytes(0u, 110u, other, kGroup, 2u, name, remark, Zeros{2})},
        {"joined", 242, 17, false, 111, bytes(0u, 111u, other, kGroup, 3u, name, Zeros{3})},
    };
  }
  void pushLive(const Kind& kind) {
    push(kind.cmd, kind.isPacked ? bytes(LL{kind.sid}, kTime) + kind.body : kind.body);
  }
  void pushFetched(const Kind& kind, bool isRead) {
    push(214, bytes(kind.fetchedAs, kTime, LL{kind.sid}, quint32(isRead)) +
                  (kind.isPacked ? kind.body : whole(kind.cmd, kind.body)));
    push(123);
  }

  const quint32 user = idOf("linyue"), other = idOf("chenmo");
};

}  // namespace

TEST_F(PushedPackets, AreHeardOfLiveAndStoredOnceWhenTheyAreFetchedAgain) {
  for (const Kind& kind : kinds()) {
    SCOPED_TRACE(kind.name);
    sounds.clear();
    pushLive(kind);
    ASSERT_TRUE(stored(kind.sid));
    EXPECT_GT(stored(kind.sid)->unReadNum(), 0);
    EXPECT_EQ(sounds, (QStringList{"msg", "vibrate"}));
    const int rows = main().count<BaseChat>();
    pushFetched(kind, false);
    EXPECT_EQ(main().count<BaseChat>(), rows);
  }
  EXPECT_EQ(stored(111)->recentChat()->realUnReadNum(), 5);
  EXPECT_EQ(static_cast<ValidationChatDetail*>(stored(111))->detailTextLabelString(), "陈默已加入群");
  EXPECT_EQ(stored(105)->content(), "放假");
  EXPECT_TRUE(phone->closed.isEmpty());
}

TEST_F(PushedPackets, ReadElsewhereAreFetchedSilentlyWithTheirOwnTime) {
  for (const Kind& kind : kinds()) {
    SCOPED_TRACE(kind.name);
    pushFetched(kind, true);
    ASSERT_TRUE(stored(kind.sid));
    EXPECT_EQ(stored(kind.sid)->recentChat()->realUnReadNum(), 0);
    EXPECT_NEAR(stored(kind.sid)->logTime() + kSecondsFrom1970To2001, kTime, 0.99);
  }
  EXPECT_EQ(sounds, QStringList());
}

TEST_F(PushedPackets, ReachTheDesktopOnceWhileTheWindowIsAway) {
  phone->isAway = true;
  for (const Kind& kind : kinds()) {
    SCOPED_TRACE(kind.name);
    phone->notices.clear();
    pushLive(kind);
    pushLive(kind);
    EXPECT_EQ(phone->notices.size(), 1);
  }
  phone->notices.clear();
  push(141, bytes(kGroup, kTime));
  EXPECT_EQ(phone->notices, QStringList{"群：登山已经解散！"});

  phone->notices.clear();
  Kind request = kinds()[6];
  request.sid = 200;
  pushFetched(request, false);
  EXPECT_EQ(phone->notices, QStringList{"你好"});
}

TEST_F(PushedPackets, ThatCannotBeSavedMakeNoSound) {
  const FullDisk full;
  for (const Kind& kind : kinds()) pushLive(kind);
  EXPECT_EQ(sounds, QStringList());
}

TEST_F(PushedPackets, OfTheOfficeAndOfAReceivedFileAreStoredAndHeard) {
  const auto text = [](const QString& words) {
    return bytes(quint32(words.toUtf8().size() + 1), Ended{words});
  };
  push(126, bytes(LL{120}, kTime, kTime) + text("OA") + text("a@b.c") + text("陈默") + text("请假单") +
                text("请审批"));
  ASSERT_TRUE(main().first<OAMsg>());
  EXPECT_EQ(main().first<OAMsg>()->subject(), "请假单");
  EXPECT_EQ(sounds.count("msg"), 1);

  push(270, bytes(other, user, 9u, 0u, 5u, 0u, 121u, kTime, S{0}, S{1}, Fixed{"a.txt", 256}));
  ASSERT_TRUE(stored(121));
  EXPECT_TRUE(stored(121)->content().contains("已成功接收文件"));
  EXPECT_EQ(sounds.count("msg"), 2);
}

TEST_F(PushedPackets, ReadItemsAndCallsAsAnotherDeviceDid) {
  for (const Kind& kind : kinds()) pushLive(kind);
  const auto miss = [this](qint64 recvSid) {
    save([recvSid](SaveContext& save) {
      auto* call = save.create<SingleChatDetail>();
      call->setSingleChat(save.first<SingleChat>());
      call->setType(0);
      call->setRecvSid(recvSid);
      call->setUnReadNum(1);
      RecentChat::updateOrCreateForCallRecordWithDetailChat(call, save)->setUnReadNum(1);
    });
  };
  miss(130);
  // Friend requests have no count and name nothing; a call stands for all before it.
  push(215, bytes(4u, 8u, 1u, LL{105}, 11u, 17u, 2u, LL{109}, LL{110}, 12u, 1u, LL{131}));
  EXPECT_EQ(stored(105)->recentChat()->realUnReadNum(), 0);
  EXPECT_EQ(stored(111)->recentChat()->realUnReadNum(), 3);
  EXPECT_EQ(stored(130)->recentChat()->realUnReadNum(), 0);

  // The list after a login names each call by itself.
  miss(140);
  for (const quint64 named : {141, 140}) {
    push(218, bytes(kTime, 1u, 12u, 1u, LL{named}));
    EXPECT_EQ(stored(140)->recentChat()->realUnReadNum(), named == 141);
  }
}

TEST_F(PushedPackets, BarTheUserAndLiftEachBarByItself) {
  for (const auto& [cmd, bits] : {std::pair(121, 2), {240, 18}, {122, 16}, {241, 0}}) {
    push(quint16(cmd));
    EXPECT_EQ(Accountx::currentAccount()->person()->personState(), bits) << cmd;
  }
}

TEST_F(PushedPackets, MakeTheUserAnAdministratorOfAllGroupsForGood) {
  push(152, bytes(kTime, 1u, other));
  EXPECT_FALSE(Accountx::currentAccount()->isSuperAdmin());
  push(152, bytes(kTime, 2u, other, user));
  push(152, bytes(kTime, 0u));
  EXPECT_TRUE(Accountx::currentAccount()->isSuperAdmin());
}

// The handlers have a thread of their own and may run while the acknowledgement still waits for the main one.
TEST_F(PushedPackets, ThatRefuseAMessageWaitForItsAcknowledgement) {
  const auto sendAndHear = [&](quint32 sid, const std::function<void()>& handler) {
    ObjectId id;
    save([&](SaveContext& save) {
      id = save.first<SingleChat>()->sendText("hello", false, {}, 0, {}, {}, true, save)->objectID();
    });
    MessageNoneSid acknowledgement;
    acknowledgement.sidLow = sid;
    acknowledgement.serverTime = quint32(clock.since1970()) + 1;
    MainQueue::shared().async([=] {
      accountStore().saveLater([=](SaveContext& save) {
        save.object<BaseChat>(id)->sendSuccWithMessageNone(acknowledgement, save);
      });
    });
    std::thread(handler).join();
    clock.advance(5);
    return main().object<BaseChat>(id);
  };

  auto place = std::make_shared<LocationRecVo>();
  place->mSidLow = 7;
  place->mAck = 1;
  EXPECT_TRUE(sendAndHear(7, [&] { SessionService().handleRecvLocationMessage(place); })->state() &
              kChatStateFail);

  auto refusal = std::make_shared<TempChatAnswerHandle>();
  refusal->to = other;
  refusal->sendSidLow = 8;
  const BaseChat* refused = sendAndHear(8, [&] { SessionService().handleTempChatAnswer(refusal); });
  const auto* line = main().first<SingleChatDetail>({"style = %@", kNoticeMessageFlag});
  ASSERT_TRUE(line);
  EXPECT_GT(line->logTime(), refused->logTime());
}
