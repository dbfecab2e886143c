#include "directory/custom_group.h"
#include "directory/department.h"
#include "directory/directory_state.h"
#include "directory/group_service.h"
#include "directory/my_group.h"
#include "directory/organization_service.h"
#include "directory/records/contact_groups/create_custom_group_vo.h"
#include "directory/records/contact_groups/delete_custom_groups_vo.h"
#include "directory/records/contact_groups/grouping_create.h"
#include "directory/records/contact_groups/update_custom_groups_vo.h"
#include "directory/records/friends/delete_friend_handle.h"
#include "directory/records/public_groups/group_add_vo.h"
#include "directory/records/public_groups/group_create.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/data_handle_factory.h"
#include "protocol/codec/records/message_none_sid.h"
#include "protocol/session/engine/transaction_list.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/map_info.h"
#include "store/conversations/message_no_hint.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/feed/dong_tai_ad_msg.h"
#include "store/items/oa_msg.h"
#include "store/items/service_single_img_msg.h"
#include "store/items/validation_chat_detail.h"
#include "store/records/members/temp_chat_answer_handle.h"
#include "store/records/messages/location_rec_vo.h"
#include "store/records/sync/set_no_hint_vo.h"
#include "store/signed_in_test.h"
#include "support/full_disk.h"
#include "support/wire.h"
#include "transfer/file_translation.h"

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
        // The office's texts end with a zero byte, whatever the lengths before them say.
        {"office notice", 126, 10, true, 112,
         bytes(kTime, 9u, Ended{"OA"}, 9u, Ended{"a@b.c"}, 9u, Ended{"陈默"}, 0u, Ended{}, 9u,
               Ended{"请审批"})},
        // A mention's place counts each file as one character.
        {"picture with a text", 74, 2, true, 113,
         bytes(2u, other, 4u, other, kChat, other, user, 0u, Counted{"[\\INSPICID:42] 看"}, 1u, 0u, 42u, 5u,
               Counted{"湖.png"}, 1u, S{1}, user)},
    };
  }
  void pushLive(const Kind& kind) {
    push(kind.cmd, kind.isPacked ? bytes(LL{kind.sid}, kTime) + kind.body : kind.body);
  }
  void pushMissed(const Kind& kind, bool isRead) {
    push(214, bytes(kind.fetchedAs, kTime, LL{kind.sid}, quint32(isRead)) +
                  (kind.isPacked ? kind.body : whole(kind.cmd, kind.body)));
  }
  void pushFetched(const Kind& kind, bool isRead) {
    pushMissed(kind, isRead);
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
    EXPECT_GE(stored(kind.sid)->logTime(), kTime - kSecondsFrom1970To2001)
        << "also without a time of its own";
    EXPECT_EQ(sounds, (QStringList{"msg", "vibrate"}));
    const int rows = main().count<BaseChat>();
    pushFetched(kind, false);
    EXPECT_EQ(main().count<BaseChat>(), rows);
  }
  EXPECT_EQ(stored(111)->recentChat()->realUnReadNum(), 5);
  EXPECT_EQ(static_cast<ValidationChatDetail*>(stored(111))->detailTextLabelString(), "陈默已加入群");
  EXPECT_EQ(stored(105)->content(), "放假");
  const auto& notice = static_cast<OAMsg&>(*stored(112));
  EXPECT_EQ((QStringList{notice.sysName(), notice.name(), notice.subject(), notice.content()}),
            (QStringList{"OA", "陈默", "无标题", "请审批"}));
  const auto parts = main().find<GroupChatDetail>({"recvSid = 113"}, "logTime");
  ASSERT_EQ(parts.size(), 2);
  EXPECT_EQ(std::tuple(parts[1]->content(), parts[1]->atInfos()),
            std::tuple(" 看", QString("0,%1").arg(user)));
  const FileTranslation* picture = parts[0]->fileTranslations().value(0);
  ASSERT_TRUE(picture);
  EXPECT_EQ(std::tuple(picture->fileId(), picture->size(), picture->name()), std::tuple(42, 5, "湖.png"));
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

TEST_F(PushedPackets, AreStoredAlthoughTheServersEndHasOvertakenThem) {
  const Kind text = kinds().first();
  push(123);
  pushMissed(text, false);
  clock.advance(15);
  EXPECT_TRUE(stored(text.sid));
  EXPECT_EQ(sounds, (QStringList{"msg", "vibrate"}));
  EXPECT_EQ(linyue->context.connectState(), SessionContext::kConnected);
}

TEST_F(PushedPackets, OfPlacesAreFetchedWithTheirCoordinates) {
  const QByteArray place =
      bytes(Counted{"120.141200"}, Counted{"30.258700"}, Counted{"15.000000"}, Counted{"西湖"});
  pushFetched({"to the user", 245, 22, true, 120, bytes(other, 1u, user) + place}, false);
  pushFetched({"to several", 245, 23, true, 121, bytes(other, 2u, other, kChat, 2u, other, user) + place},
              false);
  for (const quint32 sid : {120, 121}) {
    ASSERT_TRUE(stored(sid)) << sid;
    const auto* message =
        main().first<BaseChat>({"recvSid = %u and mapInfo != nil and recentChat = nil", sid});
    ASSERT_TRUE(message) << sid;
    const MapInfo& map = *message->mapInfo();
    EXPECT_EQ(std::tuple(map.longitude(), map.latitude(), map.scale(), map.location()),
              std::tuple(120.1412, 30.2587, 15., "西湖"));
  }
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

TEST_F(PushedPackets, ReadAPublicGroupUpToWhereAnotherDeviceDid) {
  const QByteArray mention = bytes(1u, S{0}, user), none = bytes(0u);
  for (const quint32 sid : {121, 122, 123}) {
    pushLive({"text", 74, 0, true, sid,
              bytes(5u, other, 1u, kGroup, 0u, Counted{" 在吗"}, 0u) + (sid == 122 ? mention : none)});
  }
  const auto* group = main().first<PublicGroupChat>();
  const auto marks = [group] { return std::tuple(group->unReadNum(), group->hasAtMe()); };
  EXPECT_EQ(marks(), std::tuple(3, true));
  push(215, bytes(1u, 3u, 1u, kGroup, LL{121}));
  EXPECT_EQ(marks(), std::tuple(2, true));
  push(215, bytes(1u, 3u, 1u, kGroup, LL{122}));
  EXPECT_EQ(marks(), std::tuple(1, false));
  EXPECT_EQ(group->recentChat()->realUnReadNum(), 1);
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

// A list may begin with entries that have ended, which tell no more than that.
TEST_F(PushedPackets, OfTheListsAndTheirChangesAreReadAsTheServerWritesThem) {
  const auto idsOf = [](const QList<Person*>& persons) {
    return Person::getComponentsOfArray(Person::sortPersonArrayNoSelfFirst(persons), "personId", ",");
  };
  const QString own = QString::number(user), others = QString::number(other);
  const auto* colleague = main().first<Person>({"personId = %u", other});

  push(177, bytes(2u, 5u, S{1}, kTime, 6u, S{0}, kTime, 2u, Ended{"家人"}));
  const auto* grouping = main().first<MyGroup>({"sId = 6"});
  ASSERT_TRUE(grouping);
  EXPECT_EQ(std::tuple(grouping->name(), grouping->orderId(), grouping->updateTime()),
            std::tuple("家人", 2, kTime));
  push(187, bytes(1u, other, kTime, 6u, 0u));
  EXPECT_EQ(idsOf(grouping->members()), others);
  push(187, bytes(0u, 1u, other, kTime + 1));
  EXPECT_EQ(std::tuple(colleague->isFriend(), colleague->myGroupTime()), std::tuple(false, kTime + 1.));

  push(105,
       bytes(2u, 20u, 1u, S{1}, kTime, 21u, 2u, S{0}, kTime, 4u, 31u, Ended{"同学"}, Ended{',' + others}));
  const auto* contacts = main().first<CustomGroup>({"sId = 21"});
  ASSERT_TRUE(contacts);
  EXPECT_EQ(std::tuple(contacts->name(), contacts->clientTime(), contacts->orderId(), contacts->chatId()),
            std::tuple("同学", 2, 4, 31));
  EXPECT_EQ(idsOf(contacts->members()), others);

  push(132, bytes(2u, 501u, S{2}, kTime, 502u, S{1}, kTime, Counted{"读书"}, Counted{"周五"}, S{2}, S{0},
                  other, 1u, user, 1u, other));
  const auto* group = main().first<PublicGroupChat>({"chatId = 502"});
  ASSERT_TRUE(group);
  EXPECT_EQ(std::tuple(group->name(), group->synopsis(), group->validateType(), group->creater()),
            std::tuple("读书", "周五", 2, colleague));
  EXPECT_EQ(std::tuple(idsOf(group->admins()), idsOf(group->partners())), std::tuple(own, others));
  push(144, bytes(kTime, LL{1}, 502u, 1u, user));
  push(147, bytes(kTime, 502u, 1u, other));
  EXPECT_EQ(idsOf(group->partners()), own);
  push(150, bytes(0u, 502u, other, S{2}, Zeros{2}, kTime));
  EXPECT_EQ(group->admins().size(), 2);
  push(138, bytes(502u, kTime + 1, S{3}, Fixed{"读书会", 61}, Fixed{"周日", 769}));
  EXPECT_EQ(std::tuple(group->name(), group->synopsis(), group->validateType(), group->updateTime()),
            std::tuple("读书会", "周日", 3, kTime + 1));

  push(169, bytes(kTime, 2u, 8u, 9u, 1u, 40u, 0u, 0u, 1u, 7u, 0u));
  EXPECT_EQ(main().count<MessageNoHint>(), 4);
  push(169, bytes(kTime, 0u, 0u, 1u, 8u, 1u, 40u, 0u, 1u, 7u));
  EXPECT_EQ(main().count<MessageNoHint>(), 1);
  EXPECT_TRUE(MessageNoHint::isNoHintWithPersonId(9));

  save([](SaveContext& save) { save.create<Department>()->setDeptId(10); });
  push(125, bytes(kTime, 10u));
  EXPECT_EQ(main().first<Department>()->storedState(), kStateOpen | kStateGranted);
  push(58, bytes(3u, other));
  push(68, bytes(kTime + 2, other));
  EXPECT_EQ(std::tuple(int(colleague->storedPersonState()), colleague->updateTime()),
            std::tuple(kStateNoFiles | kStateDeleted, kTime + 2.));

  push(259, bytes(2u, kTime, 3u, S{0}, kTime, 4u, S{1}, S{7}, S{8}, Counted{"书店"}, Counted{"face"},
                  Counted{"https://a"}, Counted{"新书"}, 1u, Counted{"picture"}));
  const auto* advertisement = main().first<DongTaiAdMsg>();
  ASSERT_TRUE(advertisement);
  EXPECT_EQ((QStringList{advertisement->name(), advertisement->avatarUrl(), advertisement->detailUrl(),
                         advertisement->content(), advertisement->attachments()}),
            (QStringList{"书店", "face", "https://a", "新书", "picture|"}));
  push(256, bytes(1u, kTime, 7u, 1u, Counted{"新版本"}, Counted{"更快了"}, Counted{"cover"},
                  Counted{"https://b"}));
  const auto* article = main().first<ServiceSingleImgMsg>({"sid = 7 and logtime = %u", kTime});
  ASSERT_TRUE(article);
  EXPECT_EQ((QStringList{article->title(), article->content(), article->imageUrl(), article->detailUrl()}),
            (QStringList{"新版本", "更快了", "cover", "https://b"}));
}

TEST_F(PushedPackets, ThatAnswerTheUserAreReadAsTheServerWritesThem) {
  const auto ask = [](const auto& request) {
    const quint32 transid = TransactionList::createTransId();
    TransactionList::getInstance().addData(request, transid);
    return transid;
  };
  push(134, bytes(ask(GroupCreate()), 600u, S{0}, Zeros{2}, kTime));
  EXPECT_TRUE(main().first<PublicGroupChat>({"chatId = 600 and updateTime = %u", kTime}));
  push(99, bytes(ask(CreateCustomGroupVo()), 77u, 21u, S{0}, Zeros{2}, kTime));
  EXPECT_TRUE(main().first<CustomGroup>({"sId = 21 and clientTime = 77 and updateTime = %u", kTime}));
  UpdateCustomGroupsVo change;
  change.groupsList.append({.sid = 21});
  push(101, bytes(ask(change), S{0}, Zeros{2}, kTime + 1));
  EXPECT_TRUE(main().first<CustomGroup>({"sId = 21 and updateTime = %u", kTime + 1}));
  DeleteCustomGroupsVo removal;
  removal.groupsList.append({.sid = 21});
  push(103, bytes(ask(removal), 0u));
  EXPECT_FALSE(main().first<CustomGroup>({"sId = 21"}));
  push(179, bytes(ask(GroupingCreate()), 6u, S{0}, Zeros{2}, 3u, kTime));
  EXPECT_TRUE(main().first<MyGroup>({"sId = 6 and orderId = 3 and updateTime = %u", kTime}));

  SetNoHintVo mute;
  mute.personList = {other};
  push(167, bytes(ask(mute), 1u, kTime));
  EXPECT_TRUE(MessageNoHint::isNoHintWithPersonId(other));

  const auto* colleague = main().first<Person>({"personId = %u", other});
  push(189, bytes(1u, other, 0u, S{0}, S{0}, kTime));
  EXPECT_EQ(std::tuple(colleague->isFriend(), colleague->myGroupTime()), std::tuple(true, double(kTime)));
  DeleteFriendHandle deletion;
  deletion.friendid = other;
  push(193, bytes(ask(deletion), 0u, S{0}, Zeros{2}, kTime + 1));
  EXPECT_EQ(std::tuple(colleague->isFriend(), colleague->myGroupTime()), std::tuple(false, kTime + 1.));

  const auto request = [this](quint32 reqid) {
    return main().first<ValidationChatDetail>({"reqid = %u and groupsid = %u", reqid, kGroup});
  };
  push(143, bytes(ask(GroupAddVo()), 11u, kGroup, S{0}, Zeros{2}, kTime));
  EXPECT_TRUE(request(11));
  push(234, bytes(1u, 12u, kGroup, S{6}, Zeros{2}, kTime));
  EXPECT_TRUE(request(12));
  pushLive(kinds()[8]);
  push(236, bytes(9u, 1u, kGroup, S{1}, S{0}, kTime));
  ASSERT_TRUE(request(1));
  EXPECT_EQ(request(1)->status(), 1) << "refused";
  push(239, bytes(0u, 120u, kGroup, 12u, other, S{1}, Fixed{"陈默", 257}, Zeros{1}));
  ASSERT_TRUE(stored(120));
  EXPECT_EQ(static_cast<ValidationChatDetail*>(stored(120))->detailTextLabelString(),
            "陈默拒绝了您加入群的请求");

  push(75, bytes(other, 3u, 0u, 9u));
  EXPECT_EQ(main().count<SingleChatDetail>({"style = %@", kNoticeMessageFlag}), 1);
  const auto acknowledgement = std::dynamic_pointer_cast<MessageNoneSid>(
      DataHandleFactory::dataHandleWithPacket(whole(208, bytes(1u, 2u, kTime)), kWServerContext));
  ASSERT_TRUE(acknowledgement);
  save([&](SaveContext& save) {
    auto* sent = save.first<SingleChat>()->sendText("hello", false, {}, 0, {}, {}, true, save);
    sent->sendSuccWithMessageNone(*acknowledgement, save);
    EXPECT_EQ(std::tuple(sent->sendSid(), sent->logTime()),
              std::tuple((qint64(1) << 32) + 2, kTime - kSecondsFrom1970To2001));
  });
  push(243, bytes(0u, 0u, 0u, 1u, 2u, 3u, 4u));
  EXPECT_TRUE(main().first<SingleChatDetail>({"recvSid = %lld", (qint64(3) << 32) + 4}));
}
