#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "store/account_test.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/map_info.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/public_group_chat_detail.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/items/affiche.h"
#include "store/items/broad_cast.h"
#include "store/items/validation_chat_detail.h"
#include "transfer/file_translation.h"

namespace {

class Conversations : public AccountTest {
 protected:
  static Person* person(SaveContext& save, qint64 id, const QString& name = {}) {
    auto* person = save.create<Person>();
    person->setPersonId(id);
    person->setName(name);
    return person;
  }
};

}  // namespace

TEST_F(Conversations, AreSavedWithoutWhatContradictsItself) {
  save([](SaveContext& save) {
    save.create<SingleChat>()->setUnReadNum(3);
    save.create<BroadCast>()->setUnReadNum(1);
    save.create<SingleChatDetail>()->setState(256 | 128 | 32);
  });
  EXPECT_EQ(main().first<SingleChat>()->unReadNum(), 0);
  EXPECT_EQ(main().first<BroadCast>()->unReadNum(), 1);
  EXPECT_EQ(main().first<SingleChatDetail>()->state(), 256);
}

TEST_F(Conversations, CountTheirMembersWithoutTheDeletedOnes) {
  save([](SaveContext& save) {
    QList<Person*> members;
    for (int i = 0; i < 5; ++i) {
      members.append(person(save, i + 1));
      members.last()->setPersonState(i < 2 ? 1 | 4 : 4);
    }
    save.create<GroupChat>()->setPartners(members);
    save.create<SingleChat>()->setPartners({members.first()});
  });
  EXPECT_EQ(main().first<GroupChat>()->partnersExceptDeletedCount(), 3);
  EXPECT_EQ(main().first<GroupChat>()->partnersExceptDeleted().size(), 3);
  EXPECT_EQ(main().first<SingleChat>()->partnersExceptDeletedCount(), 0);
}

TEST_F(Conversations, WithAPersonExistOnce) {
  save([](SaveContext& save) {
    auto* first = person(save, 3000000001);
    auto* second = person(save, 2);
    save.create<GroupChat>()->setPartners({first, second});
    auto* chat = SingleChat::findOrCreateSingleChatWithPartner(first, save);
    EXPECT_EQ(SingleChat::findOrCreateSingleChatWithPartner(first, save), chat);
    EXPECT_NE(SingleChat::findOrCreateSingleChatWithPartner(second, save), chat);
  });
}

TEST_F(Conversations, ShareThePlaceOfAMessageAndHaveTheirOwnFiles) {
  save([](SaveContext& save) {
    auto* message = save.create<SingleChatDetail>();
    message->setContent("here");
    message->setSender(person(save, 1));
    message->setMapInfo(save.create<MapInfo>());
    auto* file = save.create<FileTranslation>();
    file->setFilePath("linyue@yunshan.com/doc/plan.pdf");
    file->setType("file");
    file->setChat(message);

    auto* copy = save.create<SingleChatDetail>();
    for (int i = 0; i < 2; ++i) copy->copyFromChat(*message, save);
    EXPECT_EQ(copy->mapInfo(), message->mapInfo());
    EXPECT_EQ(copy->sender(), message->sender());
    ASSERT_EQ(copy->fileTranslations().size(), 1);
    EXPECT_NE(copy->fileTranslations().first(), file);
    EXPECT_EQ(copy->fileTranslations().first()->name(), "plan.pdf");
    EXPECT_EQ(message->fileTranslations().size(), 1);

    // The row is used for another message: the other holder keeps the place.
    message->prepareForReuse(save);
    EXPECT_NE(copy->mapInfo(), nullptr);
    EXPECT_TRUE(message->fileTranslations().isEmpty());
  });
  EXPECT_EQ(main().count<MapInfo>(), 1);
  EXPECT_EQ(main().count<FileTranslation>(), 1);
  save([](SaveContext& save) {
    for (auto* message : save.find<SingleChatDetail>()) message->prepareForReuse(save);
  });
  EXPECT_EQ(main().count<MapInfo>() + main().count<FileTranslation>(), 0);
}

TEST_F(Conversations, TellHowLongACallWas) {
  const std::pair<double, QString> cases[] = {
      {42, "42秒"}, {59.9, "59秒"}, {65, "1分 5秒"}, {75, "1分15秒"}, {3600, "60分 0秒"}};
  save([&](SaveContext& save) {
    auto* call = save.create<SingleChatDetail>();
    call->setLogTime(1000);
    for (auto& [length, text] : cases) {
      call->setEndTime(1000 + length);
      EXPECT_EQ(call->callTimeString(), text);
    }
  });
}

TEST_F(Conversations, TellWhoAskedForWhat) {
  struct Case {
    int type;
    int status;
    bool isOwn;
    const char* text;
  };
  const Case cases[] = {
      {0, 1, true, "陈默拒绝了您的加好友请求"},
      {0, 4, true, "陈默同意了您的加好友请求"},
      {0, 0, true, ""},
      {0, 4, false, "周一已添加您为好友"},
      {0, -1, false, "周一申请加您为好友"},
      {102, 2, false, "周一已加入群"},
      {102, -1, true, "林月申请加入群"},
      {101, -1, false, "周一邀请您加入群"},
      {103, 104, false, "周一拒绝了您加入群的请求"},
      {103, 105, false, ""},
  };
  Accountx::currentAccount()->setPersonId(1);
  save([&](SaveContext& save) {
    auto* own = person(save, 1, "林月");
    auto* other = person(save, 2, "周一");
    auto* asked = person(save, 3, "陈默");
    for (const Case& c : cases) {
      auto* item = save.create<ValidationChatDetail>();
      item->setValidationType(qint16(c.type));
      item->setStatus(qint16(c.status));
      item->setSender(c.isOwn ? own : other);
      item->setPartners({asked});
      EXPECT_EQ(item->detailTextLabelString(), c.text);
    }
    auto* group = save.create<PublicGroupChat>();
    group->setChatId(40);
    group->setName("产品");
    auto* item = save.create<ValidationChatDetail>();
    item->setRecvSid(1);
    item->setGroupsid(40);
  });
  auto* item = main().first<ValidationChatDetail>({"recvSid = 1"});
  EXPECT_EQ(item->publicGroupName(), "产品");
  save([](SaveContext& save) { save.remove(save.first<PublicGroupChat>()); });
  EXPECT_TRUE(item->publicGroupName().isNull());
}

TEST_F(Conversations, ForgetThatTheUserWasMentioned) {
  save([](SaveContext& save) {
    auto* group = save.create<PublicGroupChat>();
    group->setStyle("xAtMeFlagAtMeFlag");
    auto* message = save.create<PublicGroupChatDetail>();
    message->setChat(group);
    message->setStyle("AtMeFlag");
    save.create<PublicGroupChatDetail>()->setStyle("AtMeFlag");
  });
  save([](SaveContext& save) { save.first<PublicGroupChat>()->clearSelfAndDetailsAtMeTagInContext(save); });
  EXPECT_EQ(main().first<PublicGroupChat>()->style(), "x");
  EXPECT_EQ(main().count<PublicGroupChatDetail>({"style CONTAINS[c] %@", kAtMeFlag}), 1);
}

TEST_F(Conversations, KnowWhatWasMadeInThisRun) {
  save([](SaveContext& save) {
    save.create<SingleChat>();
    EXPECT_TRUE(save.create<SingleChatDetail>()->isFirstInsert());
  });
  EXPECT_TRUE(main().first<SingleChatDetail>()->isFirstInsert());
  ASSERT_TRUE(signInAgain());
  EXPECT_FALSE(main().first<SingleChatDetail>()->isFirstInsert());
  save([](SaveContext& save) { save.create<GroupChat>(); });
  EXPECT_FALSE(main().first<SingleChat>()->isFirstInsert());
  EXPECT_TRUE(main().first<GroupChat>()->isFirstInsert());
}
