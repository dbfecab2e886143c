#include "directory/person.h"
#include "platform/objects/live_results.h"
#include "platform/objects/save_context.h"
#include "protocol/session/check_connect_operation.h"
#include "service/loopback_client.h"
#include "service/sessions/loopback_network.h"
#include "store/account_test.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/message_no_hint.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/feed/dong_tai.h"
#include "store/items/affiche.h"
#include "store/items/broad_cast.h"
#include "store/items/validation_chat_detail.h"
#include "store/receiving/read_report.h"
#include "store/receiving/un_recv_message_list.h"
#include "store/records/messages/base_chat_recv_vo.h"
#include "support/sql_work.h"

namespace {

// The account has a session, and the server knows what it was told.
class Unread : public AccountTest {
 protected:
  Unread() {
    SessionContext::setNetWorkStatus(1);
    client = LoopbackClient::make(kWServerContext, "linyue");
    client->logIn();
    clock.advance(1);
  }
  ~Unread() override {
    CheckConnectOperation::setIsCanAutoConnect(false);
    CheckConnectOperation::setCurrentUser({});
    client->context.cancelAndWait();
    ManualClock::settle();
  }

  // "kind:ids" of everything that the server was told to be read.
  QStringList reported() {
    clock.advance(1);
    auto own = service.organisation.personWithAccount(client->user()->name());
    QStringList texts;
    for (auto& state : service.im.post().readStates(own->id, 0).readStates) {
      for (auto& chat : state.chatReadStates) {
        texts.append(
            QString("%1:%2,%3,%4").arg(state.type).arg(chat.personId).arg(chat.chatId).arg(chat.recvSid));
      }
    }
    return texts;
  }

  template <class Item>
  static Item* item(SaveContext& save, double time, qint64 recvSid = 0) {
    auto* item = save.create<Item>();
    item->setLogTime(time);
    item->setRecvSid(recvSid);
    item->setUnReadNum(1);
    RecentChat::updateOrCreateWithChat(item, save);
    return item;
  }
  static void announce(SaveContext& save, int type, qint64 personId, quint64 recvSid, qint64 chatId = 0) {
    auto* message = save.create<UnRecvMessageList>();
    message->setType(type);
    message->setPersonId(personId);
    message->setChatId(chatId);
    message->setRecvSid(recvSid);
  }
  static SingleChat* chatWith(SaveContext& save, qint64 personId, qint64 recvSid, qint64 unread) {
    auto* person = save.create<Person>();
    person->setPersonId(personId);
    auto* chat = SingleChat::findOrCreateSingleChatWithPartner(person, save);
    chat->setRecvSid(recvSid);
    chat->setUnReadNum(unread);
    RecentChat::updateOrCreateWithChat(chat, save);
    return chat;
  }

  LoopbackService service;
  LoopbackNetwork network{service};
  std::shared_ptr<LoopbackClient> client;
};

}  // namespace

TEST_F(Unread, BroadcastsStandInOneRowWithAllTheyCount) {
  for (double time : {1., 2., 3.}) {
    save([&](SaveContext& save) { item<BroadCast>(save, time); });
  }
  auto list =
      accountStore().live<RecentChat>({"level=%d and type != %d", 0, 10}, Sort::descending("lastUpdateTime"));
  ASSERT_EQ(list->count(), 1);
  EXPECT_EQ(list->at(0)->lastUpdateTime(), 3);
  EXPECT_EQ(list->at(0)->realUnReadNum(), 3);
  save([](SaveContext& save) { announce(save, 8, 0, 99); });
  EXPECT_EQ(list->at(0)->realUnReadNum(), 4);

  list->at(0)->clearUnReadNumAndSaveIfNeed();
  ManualClock::settle();
  EXPECT_EQ(list->at(0)->realUnReadNum(), 0);
  EXPECT_EQ(reported(), QStringList());
}

TEST_F(Unread, MessagesOfAConversationAreReadWhenItIsOpened) {
  save([](SaveContext& save) {
    chatWith(save, 7, 100, 2)->setStyle("AtMeFlag");
    for (quint64 id : {97, 98, 99, 101}) announce(save, 1, 7, id);
    announce(save, 1, 8, 50);
    announce(save, 2, 7, 50);
  });
  auto* chat = main().first<SingleChat>();
  EXPECT_EQ(chat->recentChat()->realUnReadNum(), 5);
  chat->clearUnReadNumAndSaveIfNeed();
  EXPECT_EQ(chat->unReadNum(), 0);
  EXPECT_FALSE(chat->hasAtMe());
  ManualClock::settle();
  EXPECT_EQ(chat->recentChat()->realUnReadNum(), 0);
  EXPECT_EQ(main().count<UnRecvMessageList>({"read = NO"}), 3);
  EXPECT_EQ(reported(), QStringList{"1:7,0,100"});

  // Nothing unread but a mention: the server needn't know.
  save([](SaveContext& save) {
    save.first<SingleChat>()->setStyle("AtMeFlag");
    save.first<SingleChat>()->setRecvSid(101);
  });
  chat->clearUnReadNumAndSaveIfNeed();
  ManualClock::settle();
  EXPECT_FALSE(chat->hasAtMe());
  EXPECT_EQ(reported(), QStringList{"1:7,0,100"});
  // All that is unread has been announced only.
  save([](SaveContext& save) { announce(save, 1, 7, 96); });
  chat->clearUnReadNumAndSaveIfNeed();
  ManualClock::settle();
  EXPECT_EQ(chat->recentChat()->realUnReadNum(), 0);
  EXPECT_EQ(reported(), QStringList{"1:7,0,101"});
}

// A chat is known by its creator and a number of his, a public group by its number alone.
TEST_F(Unread, AnnouncedMessagesCountInTheirConversation) {
  save([](SaveContext& save) {
    auto* creator = save.create<Person>();
    creator->setPersonId(7);
    auto* chat = item<GroupChat>(save, 1, 100);
    chat->setChatId(40);
    chat->setCreater(creator);
    auto* group = item<PublicGroupChat>(save, 2, 100);
    group->setChatId(40);
    group->setCreater(creator);
    chatWith(save, 9, 100, 0);
    announce(save, 2, 7, 50, 40);
    for (quint64 id : {51, 52}) announce(save, 3, 0, id, 40);
    for (quint64 id : {53, 54, 55}) announce(save, 1, 9, id);
    announce(save, 2, 8, 56, 40);
    announce(save, 2, 7, 57, 41);
    announce(save, 3, 0, 58, 41);
    announce(save, 1, 7, 59);
    // Places have kinds of their own.
    announce(save, 22, 9, 60);
    announce(save, 23, 7, 61, 40);
    announce(save, 23, 0, 62, 40);
  });
  const auto announced = [](const BaseChat* chat) { return UnRecvMessageList::unReadNumWithChat(chat); };
  EXPECT_EQ(announced(main().first<GroupChat>()), 2);
  EXPECT_EQ(announced(main().first<PublicGroupChat>()), 3);
  EXPECT_EQ(announced(main().first<SingleChat>()), 4);
  EXPECT_EQ(RecentChat::totalUnReadNum(main()), 2 + 9) << "with the one that each group has here";
}

// After months away there are tens of thousands, and every new message has all conversations counted again.
TEST_F(Unread, OneConversationIsCountedWithoutLookingAtTheOthers) {
  save([](SaveContext& save) {
    item<PublicGroupChat>(save, 1, 10'000)->setChatId(40);
    announce(save, 3, 0, 50, 40);
    for (quint64 id = 51; id < 2000; ++id) announce(save, 3, 0, id, 41);
  });
  const auto* quiet = main().first<PublicGroupChat>();
  const SqlWork work;
  EXPECT_EQ(UnRecvMessageList::unReadNumWithChat(quiet), 1);
  EXPECT_LT(work.steps(), 500);
}

TEST_F(Unread, WhatTheUserWritesAtTheComputerIsReportedAtOnce) {
  Accountx::currentAccount()->setPersonId(7);
  BaseChatRecvVo note;
  note.recvSid = 100;
  note.type = 7;
  note.senderId = 7;
  note.recverIds = {7};
  note.context = "note";
  save([&](SaveContext& save) { note.persistentInContext(save); });
  EXPECT_EQ(reported(), QStringList{"14:7,0,100"});
}

TEST_F(Unread, ItemsAreReportedToTheServerTheyCameFrom) {
  save([](SaveContext& save) {
    item<BroadCast>(save, 1, 20);
    item<Affiche>(save, 1)->setSid(21);
  });
  for (int time = 0; time < 2; ++time) {
    main().first<BroadCast>()->clearUnReadNumAndSaveIfNeed();
    main().first<Affiche>()->clearUnReadNumAndSaveIfNeed();
    ManualClock::settle();
  }
  EXPECT_EQ(reported(), QStringList{"8:0,0,20"});
  // This account has no session with the app server: what that has to hear waits.
  ASSERT_EQ(main().count<ReadReport>(), 1);
  EXPECT_EQ(main().first<ReadReport>()->kind(), ReadReport::kAnnouncement);
  EXPECT_EQ(main().first<ReadReport>()->recvSid(), 21);
  EXPECT_EQ(main().count<RecentChat>({"unReadNum > 0"}), 0);
}

TEST_F(Unread, RequestsToBecomeFriendsStayUntilTheyAreAnswered) {
  save([](SaveContext& save) {
    item<ValidationChatDetail>(save, 1, 30)->setValidationType(0);
    item<ValidationChatDetail>(save, 2, 31)->setValidationType(101);
  });
  auto* row = main().first<RecentChat>({"level = 0"});
  EXPECT_EQ(row->realUnReadNum(), 2);
  row->clearUnReadNumAndSaveIfNeed();
  ManualClock::settle();
  EXPECT_EQ(row->realUnReadNum(), 1);
  EXPECT_EQ(main().first<ValidationChatDetail>({"unReadNum > 0"})->recvSid(), 30);
  EXPECT_EQ(reported(), QStringList{"17:0,0,31"});
}

TEST_F(Unread, CallsMoveTheRowOfTheirConversation) {
  auto call = [&](qint64 personId, qint64 recvSid) {
    bool hasRow = false;
    save([&](SaveContext& save) {
      auto* person = save.first<Person>({"personId = %lld", personId});
      if (!person) {
        person = save.create<Person>();
        person->setPersonId(personId);
      }
      auto* call = save.create<SingleChatDetail>();
      call->setType(0);
      call->setRecvSid(recvSid);
      call->setLogTime(double(recvSid));
      call->setSingleChat(SingleChat::findOrCreateSingleChatWithPartner(person, save));
      hasRow = RecentChat::updateOrCreateForCallRecordWithDetailChat(call, save);
    });
    return hasRow;
  };
  // The ids of the calls that have a row, the one on top first.
  auto rows = [&] {
    QList<qint64> ids;
    for (auto* row : main().find<RecentChat>({"type = 8"}, "level,lastUpdateTime"))
      ids.append(row->chat()->recvSid());
    return ids;
  };
  EXPECT_TRUE(call(1, 12));
  EXPECT_FALSE(call(1, 10));
  EXPECT_EQ(rows(), QList<qint64>{12});
  EXPECT_TRUE(call(2, 13));
  EXPECT_EQ(rows(), (QList<qint64>{13, 12}));
  EXPECT_TRUE(call(1, 14));
  EXPECT_EQ(rows(), (QList<qint64>{14, 13}));
  EXPECT_EQ(main().count<RecentChat>({"level = 0 and type = 8"}), 1);
}

TEST_F(Unread, MessagesOfMutedConversationsAreKnown) {
  Accountx::currentAccount()->setPersonId(1);
  auto hide = [&](int type, qint64 id) {
    save([&](SaveContext& save) {
      auto* row = save.create<MessageNoHint>();
      row->setType(qint16(type));
      row->setChatId(id);
    });
  };
  save([](SaveContext& save) {
    auto* chat = chatWith(save, 7, 1, 0);
    save.create<PublicGroupChat>()->setChatId(40);
    auto* group = save.create<GroupChat>();
    group->setChatId(7);
    group->setPartners(chat->partners());
    for (int author : {1, 7}) save.create<DongTai>()->setAuthorId(author);
  });
  EXPECT_FALSE(MessageNoHint::isNoHintWithBaseChat(main().first<SingleChat>()));
  hide(0, 7);
  hide(1, 40);
  EXPECT_TRUE(MessageNoHint::isNoHintWithBaseChat(main().first<SingleChat>()));
  EXPECT_TRUE(MessageNoHint::isNoHintWithBaseChat(main().first<PublicGroupChat>(), main()));
  EXPECT_FALSE(MessageNoHint::isNoHintWithBaseChat(main().first<GroupChat>()));
  EXPECT_TRUE(MessageNoHint::isNoHintWithPersonId(7));
  EXPECT_FALSE(MessageNoHint::isNoHintDongTaiWithPersonId(7));

  // The user's own posts are always shown.
  hide(4, 1);
  const Predicate all("state = %d", 0);
  EXPECT_EQ(MessageNoHint::noHintDongTaiPredicate(all), all);
  hide(4, 7);
  EXPECT_EQ(main().count<DongTai>(MessageNoHint::noHintDongTaiPredicate(all)), 1);
}
