#include "api/singleton_object.h"
#include "directory/custom_group.h"
#include "directory/records/contact_groups/update_custom_groups_vo.h"
#include "platform/objects/save_context.h"
#include "protocol/session/engine/transaction_list.h"
#include "protocol/session/session_context.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/map_info.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/public_group_chat_detail.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/feed/dong_tai_ad_msg.h"
#include "store/items/broad_cast.h"
#include "store/items/service_chat.h"
#include "store/items/service_single_img_msg.h"
#include "store/items/sys_chat.h"
#include "store/received_test.h"
#include "store/receiving/un_recv_message_list.h"
#include "store/records/items/yw_team_ad_sync.h"
#include "store/records/items/yw_team_msg_sync.h"
#include "store/records/members/chat_add_vo.h"
#include "store/records/members/chat_exit_notification.h"
#include "store/records/messages/base_chat_recv_old_vo.h"
#include "store/records/messages/base_chat_recv_vo.h"
#include "store/records/messages/location_rec_vo.h"
#include "store/records/messages/location_send_vo.h"
#include "transfer/file_translation.h"

namespace {

enum Type : quint32 { kSingle = 1, kGroup = 2, kPublicGroup = 5, kDataLine = 7 };

class ReceivedRecords : public ReceivedTest {
 protected:
  static BaseChatRecvVo text(quint64 recvSid, const QString& context, quint32 senderId = 2,
                             quint32 type = kSingle, const QList<quint32>& recverIds = {1}) {
    BaseChatRecvVo record;
    record.recvSid = recvSid;
    record.time = kTime;
    record.type = type;
    record.senderId = senderId;
    record.recverIds = recverIds;
    record.context = context;
    return record;
  }
  // Somebody leaves the chat 40 of person 2.
  static ChatExitNotification exitOf(quint32 personId, quint32 recvSid, quint32 after) {
    ChatExitNotification exit;
    exit.mRecvSidLow = recvSid;
    exit.updateTime = kTime + after;
    exit.mStartId = 2;
    exit.mChatId = 40;
    exit.mId = personId;
    return exit;
  }
  static ChatAddVo additionOf(const QList<quint32>& personIds, quint64 recvSid, quint32 after) {
    ChatAddVo add;
    add.recvSid = recvSid;
    add.time = kTime + after;
    add.creatId = 2;
    add.chatId = 40;
    add.addIds = personIds;
    return add;
  }
  static QList<qint64> membersOf(const BaseChat* chat) {
    QList<qint64> ids;
    for (const Person* member : chat->partners()) ids.append(member->personId());
    std::ranges::sort(ids);
    return ids;
  }
  static YWChatInfo mention(quint32 location, quint32 contactId) { return {{location, contactId}}; }
  static AttachInfoVo file(quint32 id, const QString& name = "a") {
    AttachInfoVo file;
    file.attachId = id;
    file.attachNameInServer = name;
    return file;
  }
  void join(qint64 chatId, qint16 chatState = 1) {
    save([&](SaveContext& save) {
      auto* group = save.create<PublicGroupChat>();
      group->setChatId(chatId);
      group->setChatState(chatState);
    });
  }
};

}  // namespace

TEST_F(ReceivedRecords, TextAndFilesBecomeMessagesOfTheirOwnOnce) {
  auto record = text(10, "[\\INSPICID:42]\nlook [\\INSPICID:43]at this");
  record.files = {file(42), file(43)};
  auto* chat = receive(record, 74).chat;
  ASSERT_TRUE(chat);
  const QStringList expected = {"0.0000 [\\INSPICID:42]", "0.0001 [\\INSPICID:43]", "0.0002 look at this"};
  EXPECT_EQ(messages<SingleChatDetail>(), expected);
  EXPECT_EQ(chat->content(), "look at this");
  EXPECT_EQ(chat->unReadNum(), 3);
  EXPECT_EQ(chat->recentChat()->unReadNum(), 3);
  EXPECT_EQ(chat->recentChat()->lastUpdateTime(), kLogTime);
  EXPECT_TRUE(chat->fileTranslations().isEmpty());
  auto* second = main().first<SingleChatDetail>({"style = %@", "B"});
  ASSERT_TRUE(second);
  EXPECT_EQ(second->state(), 17);
  ASSERT_EQ(second->fileTranslations().size(), 1);
  EXPECT_EQ(second->fileTranslations().first()->type(), "png");

  EXPECT_FALSE(receive(record, 74).chat) << "the same packet again";
  EXPECT_EQ(main().count<SingleChatDetail>(), 3);
  EXPECT_EQ(chat->unReadNum(), 3);

  // A file without a text is what the conversation shows, by a row of its own. Its name leads nowhere else.
  record = text(11, "[\\INSVIDEOID:7][0]");
  record.files = {file(7, "../../conf/accounts.plist")};
  receive(record, 74);
  ASSERT_EQ(chat->fileTranslations().size(), 1);
  EXPECT_EQ(chat->fileTranslations().first()->name(), "../../conf/accounts.plist");
  EXPECT_EQ(main().count<FileTranslation>({"filePath = %@", "linyue@yunshan.com/video/accounts.plist"}), 2);
}

TEST_F(ReceivedRecords, AreCutAtTheMarkersOfTheirFiles) {
  struct Case {
    QString context;
    QList<quint32> files;
    bool hasMentions;
    QStringList parts;
  };
  const Case cases[] = {
      {"[\\INSPICID:1]", {}, false, {"[\\INSPICID:1]"}},
      {"", {}, false, {""}},
      {"a[\\INSPICID:9]b[\\INSPICID:1]", {1}, false, {"[\\INSPICID:1]", "a[\\INSPICID:9]b"}},
      {"  a [\\INSPICID:1]\n b ", {1}, false, {"[\\INSPICID:1]", "a b "}},
      {"  a [\\INSPICID:1]\n b ", {1}, true, {"[\\INSPICID:1]", "  a \n b "}},
      {"[\\INSAUDIOID:1][5]", {1}, false, {"[\\INSAUDIOID:1][5]"}},
      {"[\\INSAUDIOID:1]2024", {1}, false, {"[\\INSAUDIOID:1]", "2024"}},
      {"[\\INSVIDEOID:1][0", {1}, false, {"[\\INSVIDEOID:1][0"}},
      {"[\\INSPICID:x] [\\INSPICID:1 [\\INSOTHER", {1}, false, {"x] [\\INSOTHER"}},
      {"[\\INSPICID:4294967297]", {1}, false, {"[\\INSPICID:4294967297]"}},
      {"[\\INSPICID:99999999999999999999]", {1}, false, {"[\\INSPICID:9223372036854775807]"}},
      {"\n", {1}, false, {}},
  };
  for (const Case& c : cases) {
    QStringList parts;
    for (const auto& part : ChatContext::splitReceived(c.context, c.files, c.hasMentions)) {
      parts.append(part.context);
    }
    EXPECT_EQ(parts, c.parts) << c.context.toStdString();
  }
  const auto parts = ChatContext::arrayWithContext("[\\INSPIC2ID:1][\\INSAUDIOID:2][5][6] a", {1, 2});
  ASSERT_EQ(parts.size(), 3);
  EXPECT_EQ(parts[0].context, "a");
  EXPECT_EQ(parts[1].fileId, 1U);
  EXPECT_EQ(parts[2].context, "[\\INSAUDIOID:2][5][6]");
  EXPECT_EQ(parts[2].thirdId, 6U);
}

TEST_F(ReceivedRecords, KeepTheirOrderWithinASecond) {
  for (int i = 1; i <= 4; ++i) receive(text(quint64(i), QString::number(i)), 74);
  const QStringList expected = {"0.0000 1", "0.5000 2", "0.7500 3", "0.8750 4"};
  EXPECT_EQ(messages<SingleChatDetail>(), expected);
  // One that comes late joins the others; the conversation goes on showing the newest.
  auto* chat = receive(text(20, "new"), 74).chat;
  auto late = text(10, "late");
  late.time = kTime + 100;
  receive(late, 74);
  EXPECT_EQ(chat->content(), "new");
  EXPECT_EQ(chat->unReadNum(), 6);
  EXPECT_EQ(chat->recentChat()->lastUpdateTime(), chat->logTime());
  EXPECT_EQ(main().count<SingleChatDetail>(), 6);
}

TEST_F(ReceivedRecords, FindTheirConversation) {
  join(50);
  join(51, 3);
  struct Case {
    const char* name;
    quint32 type;
    quint32 sender;
    QList<quint32> recvers;
    qint16 rowType;  // 0: nothing is stored
    QList<qint64> partners;
    int unread;
  };
  const Case cases[] = {
      {"from somebody", kSingle, 2, {1}, 1, {2}, 1},
      {"from the user's other device", kSingle, 1, {3}, 1, {3}, 0},
      {"from the user's computer", kDataLine, 1, {1}, 9, {1}, 1},
      {"own, without a receiver", kSingle, 1, {}, 0, {}, 0},
      {"several persons, one of them new", kGroup, 2, {3, 40, 1, 3, 77}, 2, {2, 3, 77}, 1},
      {"the same chat, one has left", kGroup, 2, {3, 40, 1, 3}, 2, {2, 3}, 2},
      {"the same chat, as many as before but others", kGroup, 2, {3, 40, 1, 78}, 2, {2, 78}, 3},
      {"several persons, without a chat", kGroup, 2, {3}, 0, {}, 0},
      {"nobody but the user", kGroup, 1, {1, 41, 1}, 0, {}, 0},
      {"public group", kPublicGroup, 2, {50}, 5, {}, 1},
      {"public group that the user has left", kPublicGroup, 2, {51}, 0, {}, 0},
      {"public group, none", kPublicGroup, 2, {}, 0, {}, 0},
      {"type 3", 3, 2, {1}, 0, {}, 0},
  };
  quint64 recvSid = 0;
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    const int before = main().count<BaseChat>();
    auto* chat = receive(text(++recvSid, "hello", c.sender, c.type, c.recvers), 74).chat;
    if (c.rowType == 0) {
      EXPECT_FALSE(chat);
      EXPECT_EQ(main().count<BaseChat>(), before);
      continue;
    }
    ASSERT_TRUE(chat && chat->recentChat());
    EXPECT_EQ(chat->recentChat()->type(), c.rowType);
    EXPECT_EQ(chat->unReadNum(), c.unread);
    EXPECT_EQ(chat->sender()->personId(), c.sender);
    QList<qint64> partners;
    for (auto* partner : chat->partners()) partners.append(partner->personId());
    std::ranges::sort(partners);
    EXPECT_EQ(partners, c.partners);
  }
  EXPECT_EQ(main().first<SingleChatDetail>({"usbLink = 7"})->sender()->personId(), 1);
}

TEST_F(ReceivedRecords, TellThatTheUserIsMentioned) {
  join(50);
  struct Case {
    QString context;
    QList<YWChatInfo> mentions;
    bool isRead;
    QString style;
    QString atInfos;
  };
  const Case cases[] = {
      {"hi[\\INSPICID:1]ab@x", {mention(5, 1)}, false, "BAtMeFlag", "4,1"},
      {"[\\INSPICID:1]@all", {mention(0, 0)}, false, "BAtMeFlag", "0,0"},
      {"[\\INSPICID:1]@x", {mention(1, 2)}, false, "B", "0,2"},
      {"[\\INSPICID:1]@x", {mention(1, 1)}, true, "B", "0,1"},
      {"[\\INSPICID:1]", {}, false, "A", ""},
  };
  quint64 recvSid = 0;
  for (const Case& c : cases) {
    SCOPED_TRACE(c.context.toStdString());
    auto record = text(++recvSid, c.context, 2, kPublicGroup, {50});
    record.atInfos = c.mentions;
    record.files = {file(1)};
    auto* chat = receive(record, 74, c.isRead).chat;
    ASSERT_TRUE(chat);
    auto* last = main().first<PublicGroupChatDetail>({"recvSid = %lld", recvSid}, "logTime:NO");
    EXPECT_EQ(last->style(), c.style);
    EXPECT_EQ(last->atInfos(), c.atInfos);
    EXPECT_EQ(chat->atInfos(), c.atInfos);
    EXPECT_TRUE(chat->hasAtMe()) << "until the user has seen it";
  }
}

TEST_F(ReceivedRecords, OfAutomaticRepliesThatNobodyWantsAreNotStored) {
  auto reply = text(1, "away");
  reply.style = QByteArray(1, 1);
  auto* chat = receive(reply, 74).chat;
  EXPECT_TRUE(chat->isAutoReplay());
  EXPECT_TRUE(main().first<SingleChatDetail>()->isAutoReplay());
  SingletonObject::getNoNoticeButtonSet().insert(2);
  reply.recvSid = 2;
  EXPECT_EQ(receive(reply, 74).chat, chat);
  EXPECT_EQ(main().count<SingleChatDetail>(), 1);
  receive(text(3, "back"), 74);
  EXPECT_FALSE(chat->isAutoReplay());
  EXPECT_EQ(chat->content(), "back");
  SingletonObject::getNoNoticeButtonSet().clear();
}

TEST_F(ReceivedRecords, ReadElsewhereClearWhatCameBefore) {
  auto* chat = receive(text(10, "a"), 74).chat;
  save([](SaveContext& save) {
    for (const quint64 recvSid : {8, 30}) {
      auto* announced = save.create<UnRecvMessageList>();
      announced->setType(1);
      announced->setPersonId(2);
      announced->setRecvSid(recvSid);
    }
  });
  receive(text(9, "older"), 74, true);
  EXPECT_EQ(chat->unReadNum(), 1);
  EXPECT_EQ(main().count<UnRecvMessageList>({"read = YES"}), 1);
  receive(text(20, "newest"), 74, true);
  EXPECT_EQ(chat->unReadNum(), 0);
  EXPECT_EQ(chat->recentChat()->unReadNum(), 0);
  EXPECT_EQ(main().count<UnRecvMessageList>({"read = YES"}), 1);
}

TEST_F(ReceivedRecords, BringAChatBackThatTheUserHasLeft) {
  auto* chat = static_cast<GroupChat*>(receive(text(1, "a", 2, kGroup, {2, 40, 1}), 74).chat);
  const auto write = [this](quint64 recvSid, quint32 after) {
    BaseChatRecvVo message = text(recvSid, "b", 2, kGroup, {2, 40, 1});
    message.time = kTime + after;
    receive(message, 74);
  };
  const auto leave = [this](quint32 recvSid, quint32 after) {
    const auto told = receive(exitOf(1, recvSid, after), 23);
    EXPECT_FALSE(told.record->alertSound);
    return told.chat != nullptr;
  };
  EXPECT_TRUE(leave(2, 0));
  EXPECT_TRUE(chat->exit());
  EXPECT_EQ(chat->partners().size(), 1);
  clock.advance(3600);  // this phone's clock decides nothing
  write(3, 4);
  EXPECT_TRUE(chat->exit()) << "still on its way when the user left";
  write(4, 5);
  EXPECT_FALSE(chat->exit());
  EXPECT_FALSE(leave(2, 0)) << "told again by a synchronisation";
  EXPECT_FALSE(chat->exit());

  const ChatAddVo back = additionOf({1}, 6, 12);
  leave(5, 10);
  EXPECT_TRUE(chat->exit());
  receive(back, 21);
  EXPECT_FALSE(chat->exit());
  EXPECT_FALSE(leave(5, 10));
  EXPECT_TRUE(leave(7, 20));
  receive(back, 21);
  EXPECT_TRUE(chat->exit()) << "asked back before leaving once more";

  // A store of an earlier version doesn't tell when the user has left: the chat's last time does.
  save([&](SaveContext& save) { save.take(chat)->setMembership(false, 0); });
  write(8, 21);
  EXPECT_FALSE(chat->exit());
}

TEST_F(ReceivedRecords, NameTheMembersOfAChatToWhichTheUserIsBroughtBack) {
  auto* chat = static_cast<GroupChat*>(receive(text(1, "a", 2, kGroup, {2, 40, 1, 3, 4}), 74).chat);
  receive(exitOf(1, 2, 10), 23);
  ChatAddVo back = additionOf({1, 6}, 6, 20);
  back.partnerIds = {2, 4, 5};  // while the user was out, one came and one went
  receive(back, 21);
  EXPECT_FALSE(chat->exit());
  EXPECT_EQ(membersOf(chat), (QList<qint64>{2, 4, 5, 6}));
  receive(exitOf(4, 7, 30), 23);
  receive(back, 21);
  EXPECT_EQ(membersOf(chat), (QList<qint64>{2, 5, 6})) << "told again by a synchronisation";
}

TEST_F(ReceivedRecords, KeepToTheMembersOfWhomTheirSendersHaveNotHeardYet) {
  const auto membersAfter = [this](quint32 after, quint32 senderId, const QList<quint32>& others) {
    BaseChatRecvVo message = text(100 + after, "a", senderId, kGroup, QList<quint32>{2, 40, 1} + others);
    message.time = kTime + after;
    return membersOf(receive(message, 74).chat);
  };
  EXPECT_EQ(membersAfter(0, 2, {3, 4, 5}), (QList<qint64>{2, 3, 4, 5}));
  receive(additionOf({6}, 101, 1), 21);
  receive(exitOf(5, 102, 2), 23);
  EXPECT_EQ(membersAfter(5, 3, {2, 4, 5}), (QList<qint64>{2, 3, 4, 6}));
  EXPECT_EQ(membersAfter(6, 5, {2, 3, 4}), (QList<qint64>{2, 3, 4, 5, 6})) << "who writes is a member";
  EXPECT_EQ(membersAfter(90, 3, {2, 4}), (QList<qint64>{2, 3, 4}));

  receive(additionOf({7}, 200, 100), 21);
  EXPECT_EQ(membersAfter(4000, 4, {2, 3}), (QList<qint64>{2, 3, 4, 7})) << "who comes back after an hour";
  EXPECT_EQ(membersAfter(4010, 4, {2, 3}), (QList<qint64>{2, 3, 4, 7}));
  EXPECT_EQ(membersAfter(4100, 4, {2, 3}), (QList<qint64>{2, 3, 4})) << "by now he has heard of everybody";

  receive(exitOf(3, 300, 4200), 23);
  EXPECT_EQ(membersAfter(8000, 4, {2, 3}), (QList<qint64>{2, 4})) << "who leaves meanwhile isn't drawn back";
}

// What happened without a connection is fetched, and comes behind what is told live since.
TEST_F(ReceivedRecords, OfMembersWhoLeftAndCameBackInAnyOrderLeaveTheLatestWord) {
  auto* chat = receive(text(1, "a", 2, kGroup, {2, 40, 1, 3, 4}), 74).chat;
  receive(additionOf({3}, 5, 50), 21);
  receive(exitOf(4, 6, 60), 23);
  EXPECT_TRUE(receive(exitOf(3, 2, 20), 23).chat) << "the line that tells of it";
  receive(additionOf({4, 5}, 3, 30), 21);
  EXPECT_EQ(membersOf(chat), (QList<qint64>{2, 3, 5}));
  receive(exitOf(3, 7, 70), 23);
  receive(additionOf({4}, 8, 80), 21);
  EXPECT_EQ(membersOf(chat), (QList<qint64>{2, 4, 5}));
}

TEST_F(ReceivedRecords, OfChangedMembersWriteANotice) {
  auto* chat = receive(text(1, "a", 2, kGroup, {2, 40, 1}), 74).chat;
  ChatAddVo add = additionOf({3, 77}, 2, 1);
  EXPECT_TRUE(receive(add, 21).record->alertSound);
  EXPECT_EQ(chat->content(), "周一,77加入了会话");
  EXPECT_EQ(chat->partners().size(), 3);
  EXPECT_EQ(chat->unReadNum(), 2);
  EXPECT_FALSE(chat->sender());
  EXPECT_EQ(main().first<GroupChatDetail>({"recvSid = 2"})->style(), kNoticeMessageFlag);

  // A contact group was made into this chat: the server hears that it is no longer bound to it.
  save([](SaveContext& save) {
    for (const int id : {20, 21}) {
      auto* group = save.create<CustomGroup>();
      group->setSId(id);
      group->setChatId(id == 20 ? 40 : 0);
    }
  });
  // Fetched again after a newer message.
  receive(text(3, "b", 2, kGroup, {2, 40, 1, 3, 77}), 74);
  const auto again = receive(add, 21);
  EXPECT_FALSE(again.chat || again.record->alertSound);
  EXPECT_EQ(chat->unReadNum(), 3);

  ChatExitNotification exit = exitOf(3, 4, 5);
  const quint32 lastRequest = TransactionList::createTransId();
  SessionContext::setNetWorkStatus(1);
  EXPECT_TRUE(receive(exit, 23).record->alertSound);
  EXPECT_EQ(chat->content(), "周一退出了会话");
  const auto unbinding = TransactionList::getInstance().getTransaction(lastRequest + 1);
  ASSERT_TRUE(unbinding);
  EXPECT_EQ(std::any_cast<UpdateCustomGroupsVo>(unbinding->data).groupsList.value(0).sid, 20U);
  SessionContext::setNetWorkStatus(0);
  exit.mRecvSidLow = 5;
  const auto stranger = receive(exit, 23);
  EXPECT_FALSE(stranger.chat || stranger.record->alertSound) << "no member any more";

  add.recvSid = 6;
  add.time = kTime + 6;
  add.addIds.clear();
  for (quint32 id = 100; id < 125; ++id) add.addIds.append(id);
  receive(add, 21);
  EXPECT_TRUE(chat->content().endsWith("118,119...等25人加入了会话"));

  // The user comes back together with somebody else: no notice.
  add.recvSid = 7;
  add.addIds = {1, 3};
  const int count = main().count<GroupChatDetail>();
  EXPECT_FALSE(receive(add, 21).record->alertSound);
  EXPECT_EQ(main().count<GroupChatDetail>(), count);
  EXPECT_TRUE(chat->partners().contains(main().first<Person>({"personId = 3"})));

  add.recvSid = 8;
  add.chatId = 41;
  const auto unknown = receive(add, 21);
  EXPECT_FALSE(unknown.chat || unknown.record->alertSound);
}

TEST_F(ReceivedRecords, OfPlacesKeepThePlace) {
  join(50);
  LocationSendVo place;
  place.recvSid = 1;
  place.logTime = kTime;
  place.senderId = 2;
  place.jingdu = "116.397128";
  place.weidu = "39.916527";
  place.scale = "15.000000";
  place.remark = "东门";
  struct Case {
    quint32 type;
    QList<quint32> flags;
    int rowType;
  };
  const Case cases[] = {{1, {1}, 1}, {2, {3, 40, 2, 1, 3}, 2}, {5, {50}, 5}, {5, {51}, 0}, {6, {1}, 0}};
  for (const Case& c : cases) {
    SCOPED_TRACE(c.type);
    place.type = c.type;
    place.flags = c.flags;
    auto* chat = receive(place, 245).chat;
    ++place.recvSid;
    ASSERT_EQ(chat != nullptr, c.rowType != 0);
    if (!chat) continue;
    EXPECT_EQ(chat->recentChat()->type(), c.rowType);
    EXPECT_EQ(chat->content(), "[位置]");
    EXPECT_EQ(chat->unReadNum(), 1);
  }
  EXPECT_EQ(main().first<GroupChat>()->partners().size(), 2) << "the number of members is no member";
  auto* message = main().first<SingleChatDetail>();
  ASSERT_TRUE(message->mapInfo());
  EXPECT_EQ(message->mapInfo()->location(), "东门");
  EXPECT_DOUBLE_EQ(message->mapInfo()->longitude(), 116.397128);
  EXPECT_DOUBLE_EQ(message->mapInfo()->latitude(), 39.916527);
  EXPECT_EQ(main().count<MapInfo>(), 3);
}

TEST_F(ReceivedRecords, TellWhetherAPlaceWasDelivered) {
  save([](SaveContext& save) {
    for (const qint64 sendSid : {(5LL << 32) + 1, (5LL << 32) + 2}) {
      auto* message = save.create<SingleChatDetail>();
      message->setSendSid(sendSid);
      message->setState(8 | 1);
    }
  });
  LocationRecVo answer;
  answer.mSidHigh = 5;
  answer.mSidLow = 1;
  answer.mRidLow = 70;
  receive(answer, 243);
  EXPECT_EQ(main().first<SingleChatDetail>({"recvSid = 70"})->state(), 8 | 1);
  answer.mSidLow = 2;
  answer.mAck = 1;
  receive(answer, 243);
  EXPECT_EQ(main().count<SingleChatDetail>({"state & %d > 0", 2}), 1);
  answer.mSidLow = 3;
  EXPECT_FALSE(receive(answer, 243).chat);
}

TEST_F(ReceivedRecords, OfTheSystemAreStoredWhileTheyHold) {
  struct Case {
    const char* name;
    quint32 version;
    QList<quint32> recvers;
    quint32 expireTime;
    bool isStored;
  };
  const Case cases[] = {
      {"never expires", 19, {1, 2}, 1, true},   {"still holds", 0, {1, 0}, kTime + 1, true},
      {"expired", 0, {1, 0}, kTime - 1, false}, {"other version", 3, {1, 0}, 0, false},
      {"other client", 0, {1, 1}, 0, false},    {"without a client", 0, {1}, 0, false},
  };
  BaseChatRecvOldVo record;
  record.type = 4;
  record.time = kTime;
  record.context = "<b>body</b>";
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    ++record.recvSid;
    record.recverIds = c.recvers;
    SystemStyleVo style{c.version, c.expireTime, 0, 0, "subject"};
    style.nameLen = 7;
    ByteWriter writer;
    PackedWriter::write(writer, style);
    record.styleData = writer.take();
    auto* message = dynamic_cast<SysChat*>(receive(record, 17).chat);
    ASSERT_EQ(message != nullptr, c.isStored);
    if (!message) continue;
    EXPECT_EQ(message->subject(), "subject");
    EXPECT_EQ(message->htmlContent(), "<b>body</b>");
    EXPECT_FALSE(message->content().isNull());
    EXPECT_EQ(message->recentChat()->unReadNum(), 1);
  }
  EXPECT_EQ(main().count<RecentChat>({"type = 4 and level = 0"}), 1);
}

TEST_F(ReceivedRecords, OfBroadcastsKeepTheTextAndTheOtherReceivers) {
  struct Case {
    quint32 sender;
    QList<quint32> recvers;
    QString context;
    QString content;  // null: nothing is stored
    int partners;
    int unread;
  };
  const Case cases[] = {
      {2, {1, 3}, "1,3\nhello", "0.0000 hello", 1, 1},
      {2, {1}, "1\n\nhello", "0.5000 \nhello", 0, 1},
      {1, {77, 78}, "77,78\nown", "0.7500 own", 2, 0},
      {2, {}, "\nnobody", {}, 0, 0},
      {2, {1}, "no ids", {}, 0, 0},
  };
  BaseChatRecvOldVo record;
  record.type = 3;
  record.time = kTime;
  for (const Case& c : cases) {
    SCOPED_TRACE(c.context.toStdString());
    ++record.recvSid;
    record.senderId = c.sender;
    record.recverIds = c.recvers;
    record.context = c.context;
    auto* message = receive(record, 17).chat;
    ASSERT_EQ(message != nullptr, !c.content.isNull());
    if (!message) continue;
    EXPECT_EQ(messages<BroadCast>().last(), c.content);
    EXPECT_EQ(message->partners().size(), c.partners);
    EXPECT_EQ(message->unReadNum(), c.unread);
  }
  EXPECT_EQ(main().count<BroadCast>(), 3);
}

TEST_F(ReceivedRecords, OfTheTeamShareOneConversation) {
  Accountx::currentAccount()->setLastLoginTime(kTime);
  YWTeamMsgSync articles;
  articles.ywTeamMsgLists.resize(1);
  articles.ywTeamMsgLists[0].updatetime = kTime - 5;
  receive(articles, 255);
  auto* chat = main().first<ServiceChat>();
  ASSERT_TRUE(chat && chat->recentChat());
  EXPECT_EQ(chat->recentChat()->type(), kRecentService);
  EXPECT_EQ(chat->partners().value(0)->name(), "YW团队");

  articles.ywTeamMsgLists.resize(2);
  for (auto& one : articles.ywTeamMsgLists) {
    one.updatetime = kTime + 5;
    one.content = "title";
    one.summary = "summary";
  }
  receive(articles, 256);
  EXPECT_EQ(chat->messages().size(), 3);
  EXPECT_EQ(chat->recentChat()->unReadNum(), 2);
  EXPECT_EQ(chat->content(), "title");
  EXPECT_EQ(chat->logTime(), kLogTime + 5);
  EXPECT_EQ(main().count<ServiceSingleImgMsg>({"content = %@", "summary"}), 2);
  EXPECT_EQ(main().count<RecentChat>(), 1);
  EXPECT_EQ(main().count<Person>({"name = %@", "YW团队"}), 1);

  YWTeamAdSync advertisements;
  advertisements.listYWTeamAdSyncOne.resize(2);
  auto& shown = advertisements.listYWTeamAdSyncOne[1];
  shown.state = 1;
  shown.adUrl = "https://a";
  shown.adUrlLen = 9;
  for (const QString url : {"x", "y"}) shown.attachmentPackets.append({1, url});
  shown.sid = 4;
  articles.ywTeamMsgLists[0].sid = 3;
  for (int time = 0; time < 2; ++time) {
    receive(advertisements, 259);
    receive(articles, 256);
  }
  EXPECT_EQ(main().count<ServiceMsg>({"sid = %d", 3}), 1) << "the server may send anything twice";
  ASSERT_EQ(main().count<DongTaiAdMsg>(), 1);
  auto* advertisement = main().first<DongTaiAdMsg>();
  EXPECT_EQ(advertisement->name(), " ");
  EXPECT_EQ(advertisement->detailUrl(), "https://a");
  EXPECT_EQ(advertisement->attachments(), "x|y|");
}
