#include "api/singleton_object.h"
#include "directory/group_service.h"
#include "platform/base/notification_center.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/live_results.h"
#include "platform/objects/save_context.h"
#include "protocol/session/dispatch/recv_operation_hand_factory.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/message_no_hint.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/public_group_chat_detail.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/receiving/un_recv_message_list.h"
#include "store/records/items/affiche_receipt_remind.h"
#include "store/records/members/chat_add_vo.h"
#include "store/records/members/chat_exit_vo.h"
#include "store/records/members/temp_chat_answer_handle.h"
#include "store/records/messages/base_chat_recv_vo.h"
#include "store/records/messages/destination.h"
#include "store/records/sync/message_get.h"
#include "store/records/sync/message_list_sync.h"
#include "store/records/sync/no_hint_result.h"
#include "store/records/sync/no_hint_vo.h"
#include "store/records/sync/read_state_sync.h"
#include "store/signed_in_test.h"
#include "support/wire.h"

namespace {

class SessionServiceTest : public SignedInTest {
 protected:
  SingleChat* chat() { return main().first<SingleChat>(); }
  SingleChat* chatIn(SaveContext& save) {
    return SingleChat::findOrCreateSingleChatWithPartner(
        save.first<Person>({"personId = %u", idOf("chenmo")}), save);
  }
  // "text" of what was received or delivered, "text?" of what is under way, "text!" of what has failed.
  QStringList messages() {
    QStringList texts;
    for (auto* message : main().find<SingleChatDetail>({}, "logTime")) {
      texts.append(message->content() + (message->state() & kChatStateNO     ? "?"
                                         : message->state() & kChatStateFail ? "!"
                                                                             : ""));
    }
    return texts;
  }
  ObjectId write(const QString& text) {
    ObjectId id;
    save([&](SaveContext& save) {
      id = chatIn(save)->sendText(text, false, {}, 0, {}, {}, true, save)->objectID();
    });
    return id;
  }
  void send(const ObjectId& id) { CommManager::sendBaseChat(main().object<BaseChat>(id)); }
  // In one of many chats of several.
  void sayInChat(int number, const QString& words) {
    BaseChatSendVo text;
    text.type = 2;
    text.recverIds = {idOf("chenmo"), 1000 + quint32(number), idOf("chenmo"), idOf("linyue")};
    text.context = words;
    service.im.chat().sendText(idOf("chenmo"), text);
  }
};

}  // namespace

TEST_F(SessionServiceTest, AMessageIsStoredAsSendingBeforeItIsSent) {
  struct Case {
    bool isOnline;
    bool isDataLine;
    bool isSent;
    const char* fileType;
    int state;
    int chatState;
    int unread;
    int rowType;
  };
  const Case cases[] = {
      {true, false, true, nullptr, 12, 12, 0, kRecentSingleChat},
      {false, false, true, nullptr, 10, 10, 0, kRecentSingleChat},
      {true, false, true, "file", 44, 12, 0, kRecentSingleChat},
      {true, false, false, nullptr, 9, 9, 2, kRecentSingleChat},
      {true, true, true, nullptr, 12, 12, 0, kRecentDataLine},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.state);
    save([&](SaveContext& save) {
      Accountx::currentAccount()->personIn(save)->setState(c.isOnline ? 3 : 0);
      auto* chat = chatIn(save);
      chat->setUnReadNum(2);
      chat->setInputContent("a draft");
      auto* message = dynamic_cast<SingleChatDetail*>(
          chat->sendText("hello", c.isDataLine, c.fileType ? QString("/none/plan.pdf") : QString(), 7,
                         c.fileType, {}, c.isSent, save));
      EXPECT_EQ(message->state(), c.state);
      EXPECT_EQ(message->usbLink(), c.isDataLine ? 9 : -1);
      EXPECT_EQ(message->style(), c.isSent ? QString() : kNoticeMessageFlag);
      EXPECT_EQ(message->fileTranslations().size(), c.fileType ? 1 : 0);
      EXPECT_EQ(chat->fileTranslations().size(), c.fileType ? 1 : 0);
      EXPECT_EQ(chat->state(), c.chatState);
      EXPECT_EQ(chat->unReadNum(), c.unread);
      EXPECT_EQ(chat->recentChat()->unReadNum(), c.unread);
      EXPECT_EQ(chat->recentChat()->type(), c.rowType);
      EXPECT_EQ(chat->recentChat()->lastUpdateTime(), message->logTime());
      EXPECT_TRUE(chat->inputContent().isEmpty());
    });
  }
  // Who starts a chat of several is its creator, and the moment is its id.
  save([](SaveContext& save) {
    auto* group = save.create<GroupChat>();
    auto* message = group->sendText("hi", false, {}, 0, {}, "0,5", true, save);
    EXPECT_EQ(group->creater(), message->sender());
    EXPECT_EQ(group->chatId(), qint64(Clock::shared().since1970()));
    EXPECT_EQ(message->atInfos(), "0,5");
  });
}

TEST_F(SessionServiceTest, WhatOneWritesStandsInTheOthersListAMomentLater) {
  logIn();
  auto list =
      accountStore().live<RecentChat>({"level=%d and type != %d", 0, 10}, Sort::descending("lastUpdateTime"));
  chenmoWrites("Lunch?");
  ASSERT_EQ(list->count(), 1);
  auto* row = list->at(0);
  EXPECT_EQ(row->chat()->content(), "Lunch?");
  EXPECT_EQ(row->chat()->partners().value(0)->name(), "陈默");
  EXPECT_EQ(row->realUnReadNum(), 1);
  EXPECT_NEAR(row->lastUpdateTime() + kSecondsFrom1970To2001, clock.since1970(), 2);
  EXPECT_EQ(phone->banners, QStringList{"Lunch?"});
  EXPECT_EQ(sounds, (QStringList{"msg", "vibrate"}));

  send(write("Sure"));
  EXPECT_EQ(messages(), (QStringList{"Lunch?", "Sure?"}));
  clock.advance(1);
  EXPECT_EQ(messages(), (QStringList{"Lunch?", "Sure"}));
  EXPECT_EQ(list->at(0)->chat()->content(), "Sure");
  ASSERT_TRUE(chenmo->last<BaseChatRecvVo>());
  EXPECT_EQ(chenmo->last<BaseChatRecvVo>()->context, "Sure");
}

TEST_F(SessionServiceTest, MissedMessagesComeTogetherInTheirOrder) {
  QStringList ended;
  auto observation = observe(kMessageSyncEndNotice,
                             [&](const Notification& notice) { ended.append(notice.object.toString()); });
  QStringList all;
  logIn();
  EXPECT_EQ(ended, QStringList{"0"}) << "nothing was missed";
  ended.clear();
  goOffline();
  for (int i = 0; i < 25; ++i) chenmoWrites(all.emplaceBack(QString("%1").arg(i, 2, 10, QChar('0'))));
  logIn();
  EXPECT_EQ(messages(), all.mid(5));
  EXPECT_EQ(phone->banners.size(), 20);
  EXPECT_EQ(sounds, (QStringList{"msg", "vibrate"}));
  EXPECT_EQ(ended.size(), 1);
  EXPECT_EQ(linyue->context.connectState(), SessionContext::kConnected);
  EXPECT_EQ(chat()->content(), "24");
  EXPECT_EQ(chat()->unReadNum(), 20);
  EXPECT_EQ(chat()->recentChat()->realUnReadNum(), 25);

  // Nothing comes twice, in this run or in another.
  CommManager::messageListSync();
  clock.advance(1);
  goOffline();
  startProgram();
  logIn();
  EXPECT_EQ(messages(), all.mid(5));
  EXPECT_EQ(chat()->recentChat()->realUnReadNum(), 25);
}

TEST_F(SessionServiceTest, AfterAHolidayTheFirstMessagesAreReadWhileTheOthersAreOnTheirWay) {
  for (int i = 0; i < 60; ++i) {
    BaseChatSendVo text;
    text.type = 1;
    text.recverIds = {idOf("linyue")};
    text.context = QString("%1").arg(i, 2, 10, QChar('0'));
    service.im.chat().sendText(idOf(i % 3 == 0 ? "suqing" : i % 3 == 1 ? "zhangwei" : "gaofei"), text);
  }
  // How many stood there at each step, until the server had come to its end.
  QList<int> read;
  QStringList ended;
  const auto end = observe(kMessageSyncEndNotice,
                           [&](const Notification& notice) { ended.append(notice.object.toString()); });
  const auto list = accountStore().live<SingleChatDetail>();
  const auto reader = std::make_shared<LiveResultsDelegate>();
  reader->didChangeContent = [&] {
    if (ended.isEmpty()) read.append(list->count());
    EXPECT_TRUE(!ended.isEmpty() || (sounds.isEmpty() && phone->banners.isEmpty()));
  };
  list->delegate = reader;
  logIn();
  ASSERT_FALSE(read.isEmpty());
  EXPECT_EQ(read.first(), 40);
  QStringList all;
  for (int i = 0; i < 60; ++i) all += QString("%1").arg(i, 2, 10, QChar('0'));
  EXPECT_EQ(messages(), all);
  EXPECT_EQ(phone->banners.size(), 60);
  EXPECT_EQ(sounds, (QStringList{"msg", "vibrate"}));
  // The whole of it begins with the first of all.
  const QString first = main().minimum<SingleChatDetail>("recvSid").text();
  EXPECT_EQ(ended, QStringList{first});
}

TEST_F(SessionServiceTest, OverASlowLineMissedMessagesAreReadAsTheyCome) {
  logIn();
  goOffline();
  QStringList all;
  for (int i = 0; i < 20; ++i) chenmoWrites(all.emplaceBack(QString::number(100 + i)));
  network.fate = [](bool, const QByteArray& datagram) {
    return LoopbackNetwork::Copies{quint8(datagram[3]) == 214 ? 1.5 : 0};  // a missed message
  };
  logIn();
  clock.advance(10);
  EXPECT_GE(messages().size(), 4);
  EXPECT_LT(messages().size(), 10);
  EXPECT_TRUE(sounds.isEmpty()) << "that waits for the last of them";
  clock.advance(30);
  EXPECT_EQ(messages(), all);
  EXPECT_EQ(sounds, (QStringList{"msg", "vibrate"}));
}

// The server sends each message when the one before it has arrived: a thousand take a minute there.
TEST_F(SessionServiceTest, OverALongLineWhatIsWrittenMeanwhileComesBetweenMissedMessages) {
  logIn();
  goOffline();
  for (int i = 0; i < 980; ++i) sayInChat(i % 49, QString::number(i));
  QStringList all;
  for (int i = 0; i < 20; ++i) chenmoWrites(all.emplaceBack(QString::number(100 + i)));
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{0.03}; };
  logIn();
  QStringList ended;
  const auto end = observe(kMessageSyncEndNotice,
                           [&](const Notification& notice) { ended.append(notice.object.toString()); });
  for (const char* words : {"在吗", "下午开会"}) {
    clock.advance(10);
    EXPECT_EQ(linyue->context.connectState(), SessionContext::kReceiving);
    EXPECT_TRUE(sounds.isEmpty());
    all.append(words);
    chenmoWrites(words);
    clock.advance(2);
    EXPECT_TRUE(messages().contains(words));
    EXPECT_EQ(sounds, (QStringList{"msg", "vibrate"})) << "for this one alone";
    sounds.clear();
  }
  EXPECT_LT(main().count<GroupChatDetail>(), 900);
  EXPECT_TRUE(ended.isEmpty());
  clock.advance(60);
  EXPECT_EQ(messages(), all);
  EXPECT_EQ(main().count<GroupChatDetail>(), 980);
  EXPECT_EQ(chat()->content(), all.last());
  EXPECT_EQ(RecentChat::totalUnReadNum(main()), 1002);
  EXPECT_EQ(sounds, (QStringList{"msg", "vibrate"}));
  EXPECT_EQ(ended.size(), 1);
  EXPECT_EQ(linyue->context.connectState(), SessionContext::kConnected);
}

// Whatever the portions are in which they come.
TEST_F(SessionServiceTest, AnyNumberOfMissedMessagesComesOnceAndEndsOnce) {
  logIn();
  QStringList ended;
  const auto end = observe(kMessageSyncEndNotice,
                           [&](const Notification& notice) { ended.append(notice.object.toString()); });
  int said = 0;
  for (const int count : {0, 1, 39, 40, 41, 440, 441}) {
    SCOPED_TRACE(count);
    goOffline();
    for (int i = 0; i < count; ++i) sayInChat(i % 50, QString::number(said++));
    ended.clear();
    sounds.clear();
    logIn();
    EXPECT_EQ(main().count<GroupChatDetail>(), said);
    EXPECT_EQ(ended.size(), 1);
    EXPECT_EQ(sounds.size(), count > 0 ? 2 : 0);
    EXPECT_EQ(linyue->context.connectState(), SessionContext::kConnected);
  }
}

TEST_F(SessionServiceTest, WhatTheServerHasNoMoreHoldsUpNoMissedMessage) {
  logIn();
  chenmoWrites("old");
  const quint64 known = quint64(chat()->recvSid());
  goOffline();
  clock.advance(5);
  for (int i = 0; i < 50; ++i) sayInChat(i % 10, QString::number(i));
  for (const int gone : {5, 50}) {
    SCOPED_TRACE(gone);
    save([&](SaveContext& save) {
      for (int i = 0; i < gone; ++i) {
        auto* announced = save.create<UnRecvMessageList>();
        announced->setType(1);
        announced->setRecvSid(known + 1 + quint64(i));
        announced->setRecvWhenLogin(true);
      }
    });
    sounds.clear();
    logIn();
    EXPECT_EQ(main().count<GroupChatDetail>(), 50);
    EXPECT_EQ(sounds, (QStringList{"msg", "vibrate"}));
    EXPECT_EQ(linyue->context.connectState(), SessionContext::kConnected);
    goOffline();
    save([](SaveContext& save) {
      save.removeAll(save.find<BaseChat>());
      save.removeAll(save.find<UnRecvMessageList>());
      save.first<SystemSetting>()->setLastRecvSid(0);
    });
  }
}

// Also between two portions, and before or behind the server's last word.
TEST_F(SessionServiceTest, MissedMessagesThatBreakOffAnywhereAreAllThereInTheEnd) {
  logIn();
  int said = 0;
  enum { kOffline, kKilled, kSignedOut };
  for (const int last : {0, 1, 39, 40, 41, 42, 60, 99, 100, 101, 102}) {
    for (const int end : {kOffline, kKilled, kSignedOut}) {
      SCOPED_TRACE(QString("%1 packets, %2").arg(last).arg(end).toStdString());
      goOffline();
      for (int i = 0; i < 100; ++i) sayInChat(i % 10, QString::number(said++));
      network.fate = [last, come = 0](bool isFromClient, const QByteArray& datagram) mutable {
        const int cmd = quint8(datagram[3]);
        if (!isFromClient && (cmd == 214 || cmd == 123)) ++come;
        return come > last ? LoopbackNetwork::Copies{} : LoopbackNetwork::Copies{0};
      };
      sounds.clear();
      logIn();
      goOffline();
      if (end == kSignedOut) SessionService::keepFetched();
      if (end != kOffline) startProgram();
      network.fate = nullptr;
      logIn();
      EXPECT_EQ(RecentChat::totalUnReadNum(main()), said);
      EXPECT_EQ(main().count<UnRecvMessageList>(), 0);
      EXPECT_EQ(linyue->context.connectState(), SessionContext::kConnected);
      if (end != kSignedOut) EXPECT_EQ(sounds, (QStringList{"msg", "vibrate"}));
      const auto all = main().find<GroupChatDetail>({}, "recvSid");
      ASSERT_EQ(all.size(), said);
      for (int i = said - 100; i < said; ++i) ASSERT_EQ(all[i]->content(), QString::number(i));
    }
  }
}

// A small server on a busy morning.
TEST_F(SessionServiceTest, AServerThatTakesLongForEachAnswerStillHasMissedMessagesEndOnce) {
  logIn();
  goOffline();
  for (int i = 0; i < 600; ++i) sayInChat(i % 30, QString::number(i));
  network.fate = [this, answersAt = 0.](bool isFromClient, const QByteArray& datagram) mutable {
    const int cmd = quint8(datagram[3]);
    if (isFromClient && cmd == 213) answersAt = clock.uptime() + 15;
    return LoopbackNetwork::Copies{cmd == 214 ? std::max(0., answersAt - clock.uptime()) : 0.};
  };
  QStringList ended;
  const auto end = observe(kMessageSyncEndNotice,
                           [&](const Notification& notice) { ended.append(notice.object.toString()); });
  logIn();
  clock.advance(15);
  EXPECT_EQ(main().count<GroupChatDetail>(), 40);
  clock.advance(15);
  EXPECT_EQ(main().count<GroupChatDetail>(), 440);
  EXPECT_TRUE(ended.isEmpty());
  EXPECT_TRUE(sounds.isEmpty());
  EXPECT_EQ(linyue->context.connectState(), SessionContext::kReceiving);
  clock.advance(15);
  EXPECT_EQ(main().count<GroupChatDetail>(), 600);
  EXPECT_EQ(ended.size(), 1);
  EXPECT_EQ(sounds, (QStringList{"msg", "vibrate"}));
  EXPECT_EQ(linyue->context.connectState(), SessionContext::kConnected);
}

// Of what was written the newest come, and the rest when somebody reads back.
TEST_F(SessionServiceTest, WhoWasAskedIntoAChatAndLeftItStaysOutWhateverIsReadLater) {
  logIn();
  sayInChat(0, "Who is coming?");
  goOffline();
  const auto ask = [this](const char* whom) {
    chenmo->send<ChatAddVo>(21, [&](ChatAddVo& change) {
      change.creatId = idOf("chenmo");
      change.chatId = 1000;
      change.partnerIds = {idOf("linyue")};
      change.addIds = {idOf(whom)};
    });
    clock.advance(1);
  };
  ask("chenmo");
  for (int i = 0; i < UnRecvMessageList::kFetchedAtOnce; ++i) ask("zhangwei");
  chenmo->send<ChatExitVo>(23, [&](ChatExitVo& exit) {
    exit.creatId = idOf("chenmo");
    exit.chatId = 1000;
    exit.partnerIds = {idOf("linyue")};
  });
  clock.advance(1);
  logIn();
  clock.advance(10);
  QList<quint64> older;
  for (const auto& id : main().distinct<UnRecvMessageList>("recvSid", {}, "recvSid"))
    older.append(quint64(id.integer()));
  CommManager::getMessage(older, {}, {});
  clock.advance(10);
  const QList<Person*> members = main().first<GroupChat>()->partners();
  ASSERT_EQ(members.size(), 1);
  EXPECT_EQ(members[0]->personId(), idOf("zhangwei"));
}

// Who opens a chat and reads it back meanwhile, or comes back to the window.
TEST_F(SessionServiceTest, WhatIsAskedForMeanwhileNeitherEndsNorDoublesMissedMessages) {
  logIn();
  goOffline();
  for (int i = 0; i < 40; ++i) chenmoWrites(QString::number(100 + i));
  for (int i = 0; i < 200; ++i) sayInChat(i % 10, QString::number(i));
  int sent = 0;
  network.fate = [&](bool isFromClient, const QByteArray& datagram) {
    if (!isFromClient && quint8(datagram[3]) == 214) ++sent;
    return LoopbackNetwork::Copies{0.03};
  };
  logIn();
  QStringList ended;
  const auto end = observe(kMessageSyncEndNotice,
                           [&](const Notification& notice) { ended.append(notice.object.toString()); });
  QList<quint64> older;
  for (const auto& id : main().distinct<UnRecvMessageList>("recvSid", "recvWhenLogin=NO", "recvSid"))
    older.append(quint64(id.integer()));
  ASSERT_EQ(older.size(), 20);
  for (int i = 0; i < 4; ++i) {
    CommManager::getMessage(older.mid(i * 5, 5), {}, {});
    clock.advance(0.7);
    CommManager::messageListSync();
    clock.advance(0.7);
    EXPECT_TRUE(ended.isEmpty());
    EXPECT_TRUE(sounds.isEmpty());
  }
  clock.advance(30);
  EXPECT_EQ(ended.size(), 1);
  EXPECT_EQ(sounds, (QStringList{"msg", "vibrate"}));
  EXPECT_EQ(main().count<SingleChatDetail>(), 40);
  EXPECT_EQ(main().count<GroupChatDetail>(), 200);
  EXPECT_LT(sent, 240 + 40) << "at most those that weren't stored yet came again";
}

// The list of groups is late, or the disk was full when it came. Or the group ended before the user was back.
TEST_F(SessionServiceTest, MissedMessagesOfAGroupWaitOnlyUntilItIsKnown) {
  services.push_back(std::make_shared<GroupService>());
  const quint32 group = service.im.groups().create("登山", {}, idOf("chenmo"), {idOf("linyue")});
  BaseChatSendVo text;
  text.type = destination::kPublicGroup;
  text.recverIds = {group};
  constexpr PublicGroupChat::Membership kUnknown{};
  for (const auto state : {kUnknown, PublicGroupChat::kDissolved, PublicGroupChat::kRemoved}) {
    SCOPED_TRACE(state);
    if (state != kUnknown) goOffline();
    save([&](SaveContext& save) {
      save.removeAll(save.find<BaseChat>());
      if (state == kUnknown) return;
      auto* left = save.create<PublicGroupChat>();
      left->setChatId(group);
      left->setChatState(state);
    });
    for (const char* words : {"周六", "八点"}) {
      text.context = words;
      service.im.chat().sendText(idOf("chenmo"), text);
    }
    logIn();
    EXPECT_EQ(main().count<PublicGroupChatDetail>(), state == kUnknown ? 0 : 2);
    CommManager::syncPublicGroup();
    clock.advance(1);
    const auto* row = main().first<RecentChat>();
    ASSERT_TRUE(row);
    EXPECT_EQ(row->chat()->content(), "八点");
    EXPECT_EQ(row->realUnReadNum(), 2);
    EXPECT_EQ(main().count<PublicGroupChatDetail>(), 2);
    EXPECT_EQ(main().count<UnRecvMessageList>(), 0);
  }
}

TEST_F(SessionServiceTest, MissedMessagesThatAreCutOffHalfwayGoOnFromThere) {
  QStringList all;
  for (const bool isKilled : {false, true}) {
    SCOPED_TRACE(isKilled);
    for (int i = 0; i < 60; ++i) {
      BaseChatSendVo text;
      text.type = 1;
      text.recverIds = {idOf("linyue")};
      text.context = all.emplaceBack(QString::number(1000 + all.size()));
      service.im.chat().sendText(idOf(i % 3 == 0 ? "suqing" : i % 3 == 1 ? "zhangwei" : "gaofei"), text);
    }
    network.fate = [come = 0](bool isFromClient, const QByteArray& datagram) mutable {
      if (!isFromClient && quint8(datagram[3]) == 214) ++come;  // a missed message
      return come > 50 ? LoopbackNetwork::Copies{} : LoopbackNetwork::Copies{0};
    };
    sounds.clear();
    logIn();
    EXPECT_EQ(messages(), all.first(all.size() - 20)) << "one slice has come";
    EXPECT_EQ(RecentChat::totalUnReadNum(main()), all.size() - 20);
    EXPECT_TRUE(sounds.isEmpty());
    goOffline();
    if (isKilled) startProgram();
    network.fate = nullptr;
    logIn();
    EXPECT_EQ(messages(), all);
    EXPECT_EQ(RecentChat::totalUnReadNum(main()), all.size());
    EXPECT_EQ(sounds, (QStringList{"msg", "vibrate"}));
    goOffline();
  }
}

TEST_F(SessionServiceTest, AMessageNeverGetsIntoTheStoreOfAnotherAccount) {
  RecvOperationHandFactory::setFrame(forThisAccount);
  logIn();
  linyue->context.pauseServiceQueue();
  chenmoWrites("for 林悦");
  ASSERT_TRUE(signIn("somebody@else.example"));
  linyue->context.resumeServiceQueue();
  clock.advance(1);
  RecvOperationHandFactory::setFrame(nullptr);
  EXPECT_EQ(main().count<BaseChat>() + main().count<Person>(), 0);
  // Her own store gets it with the next synchronisation.
  goOffline();
  startProgram();
  logIn();
  EXPECT_EQ(messages(), QStringList{"for 林悦"});
}

TEST_F(SessionServiceTest, AMessageWithoutAcknowledgementWaitsForTheSynchronisation) {
  logIn();
  // The server gets the first one, but its acknowledgement is lost with the program. The second never left.
  network.fate = [](bool isFromClient, const QByteArray&) {
    return isFromClient ? LoopbackNetwork::Copies{0} : LoopbackNetwork::Copies{};
  };
  send(write("arrived"));
  clock.advance(1);
  accountStore().close();
  network.fate = nullptr;
  goOffline();
  startProgram();
  write("never sent");
  startProgram();
  EXPECT_EQ(messages(), (QStringList{"arrived?", "never sent?"}));
  // Others have written so much since that only the newest would be fetched.
  for (int i = 0; i < 22; ++i) chenmoWrites("more");
  logIn();
  QStringList own = messages();
  own.removeAll("more");
  EXPECT_EQ(own, (QStringList{"arrived", "never sent!"}));
  EXPECT_EQ(main().count<SingleChatDetail>({"content = %@", "more"}), 20);

  send(main().first<SingleChatDetail>({"content = %@", "never sent"})->objectID());
  clock.advance(1);
  own = messages();
  own.removeAll("more");
  EXPECT_EQ(own, (QStringList{"arrived", "never sent"}));
}

// Sent again, a message that the server has would reach the partner twice.
TEST_F(SessionServiceTest, NoMessageIsGivenUpBeforeTheServerHasToldWhatItHas) {
  write("unsure");
  startProgram();
  logIn();
  EXPECT_EQ(messages(), QStringList{"unsure!"});

  write("unsure too");
  goOffline();
  startProgram();
  SessionService ending;
  ending.keepFetched();  // as at a logout
  ending.offlineMsgEnd();
  clock.advance(1);
  EXPECT_EQ(messages(), (QStringList{"unsure!", "unsure too?"}));
}

TEST_F(SessionServiceTest, TheUserMayBeSentAwayWhileTheEndOfMissedMessagesIsHandled) {
  struct Leaving : Phone {
    std::shared_ptr<NavigationController> navigationController() const override {
      leave();
      return navigation;
    }
    std::function<void()> leave;
  };
  const auto leaving = std::make_shared<Leaving>();
  leaving->leave = [this] { EXPECT_TRUE(signInAgain()); };
  Shell::install(leaving);
  save([](SaveContext& save) {
    auto* announced = save.create<UnRecvMessageList>();
    announced->setRecvSid(5);
    announced->setRecvWhenLogin(true);
  });
  SessionService ending;
  ending.handleMessageListSync(std::make_shared<MessageListSync>());
  const auto got = std::make_shared<MessageGet>();
  got->recvSid = 5;
  ending.handleMessageGet(got);
  ending.offlineMsgEnd();
  clock.advance(1);
  EXPECT_EQ(messages(), QStringList());
}

TEST_F(SessionServiceTest, TheUserHearsOfAMessageWhereItMatters) {
  logIn();
  auto& settings = UserDefaults::standard();
  auto heard = [&] {
    sounds.clear();
    phone->notices.clear();
    chenmoWrites("hello");
    return sounds + phone->notices;
  };
  EXPECT_EQ(heard(), (QStringList{"msg", "vibrate"}));
  settings.set(LoginService::kAllowSound, false);
  EXPECT_EQ(heard(), QStringList{"vibrate"});
  settings.remove(LoginService::kAllowSound);
  settings.set(LoginService::kAllowShake, false);
  EXPECT_EQ(heard(), QStringList{"msg"});
  settings.remove(LoginService::kAllowShake);

  phone->isAway = true;
  EXPECT_EQ(heard(), QStringList{"hello"});
  phone->isAway = false;

  Accountx::currentAccount()->setPcSessionId(5);
  EXPECT_EQ(heard(), (QStringList{"msg", "vibrate"}));
  save([](SaveContext& save) { save.first<SystemSetting>()->setServerIsPushPc(0); });
  EXPECT_EQ(heard(), QStringList());
  phone->isAway = true;
  EXPECT_EQ(heard(), QStringList());

  // What the user writes on another device.
  Accountx::currentAccount()->setPcSessionId(0);
  for (const bool isAway : {false, true}) {
    phone->isAway = isAway;
    sounds.clear();
    phone->notices.clear();
    phone->banners.clear();
    writeElsewhere("on my way");
    clock.advance(1);
    EXPECT_EQ(phone->banners, QStringList{"on my way"});
    EXPECT_EQ(sounds + phone->notices, QStringList());
  }
}

// After a night there are dozens.
TEST_F(SessionServiceTest, OfMissedNoticesTheDesktopTellsTheNewestOfEachKind) {
  logIn();
  goOffline();
  for (const char* text : {"一", "二", "三"}) {
    service.im.chat().sendOaNotice(idOf("linyue"), "OA", "陈默", "审批", text);
    service.im.chat().sendSystemMessage(idOf("linyue"), "维护", text);
  }
  chenmoWrites("在吗");
  phone->isAway = true;
  logIn();
  EXPECT_EQ(phone->notices, (QStringList{"在吗", "三", "三"}));
}

TEST_F(SessionServiceTest, MutedChatsStayMutedAndSilent) {
  logIn();
  chenmoWrites("one");
  int notices = 0;
  auto observation = observe(kChatInfoNoHintNotify, [&](const Notification&) { ++notices; });
  auto change = [&](int type, const QList<quint32>& ids) {
    CommManager::setNoHint(quint32(type), ids);
    clock.advance(1);
    QStringList rows;
    for (auto* row : main().find<MessageNoHint>({}, "type,chatId")) {
      rows.append(QString("%1:%2").arg(row->type()).arg(row->chatId()));
    }
    return rows;
  };
  const quint32 id = idOf("chenmo");
  EXPECT_EQ(change(0, {id}), QStringList{QString("0:%1").arg(id)});
  sounds.clear();
  phone->banners.clear();
  chenmoWrites("two");
  EXPECT_EQ(sounds, QStringList());
  EXPECT_EQ(phone->banners, QStringList{"two"});
  EXPECT_EQ(change(1, {8, 9}).size(), 3);
  EXPECT_EQ(change(3, {8}).size(), 2);
  EXPECT_EQ(change(4, {id}).size(), 3);
  EXPECT_EQ(change(5, {id}).size(), 2);
  EXPECT_EQ(notices, 5);
  auto again = std::make_shared<NoHintResult>();
  again->state = 1;
  SessionService().handleSetNoHint(again);
  ManualClock::settle();
  EXPECT_EQ(main().count<MessageNoHint>(), 2) << "nobody waits for this answer";
  EXPECT_EQ(notices, 6);

  // A new installation learns the same from the server.
  save([](SaveContext& save) { save.removeAll(save.find<MessageNoHint>()); });
  CommManager::selectNoHint();
  clock.advance(1);
  EXPECT_EQ(main().count<MessageNoHint>(), 2);
  EXPECT_TRUE(MessageNoHint::isNoHintWithBaseChat(chat(), main()));
  EXPECT_EQ(change(2, {id}), QStringList{"1:9"});

  // When nothing is muted, a row keeps the time of the list.
  save([](SaveContext& save) { save.removeAll(save.find<MessageNoHint>()); });
  auto nothing = std::make_shared<NoHintVo>();
  nothing->lastUpdateTime = 77;
  SessionService().handleSelectNoHint(nothing);
  EXPECT_EQ(main().first<MessageNoHint>()->updateTime(), 77);
}

TEST_F(SessionServiceTest, TheOlderMarkOfAFilesReceiptMakesNothingUnreadAgain) {
  logIn();
  for (const char* text : {"one", "two", "three"}) chenmoWrites(text);
  const qint64 first = main().first<SingleChatDetail>({"content = %@", "one"})->recvSid();
  auto states = std::make_shared<ReadStateSync>();
  states->addReadStateWithType(1, idOf("chenmo"), 0, quint64(chat()->recvSid()));
  states->addReadStateWithType(26, idOf("chenmo"), 0, quint64(first));
  SessionService().handleReadStateSync(states);
  ManualClock::settle();
  EXPECT_EQ(chat()->recentChat()->realUnReadNum(), 0);
}

TEST_F(SessionServiceTest, WhatIsReadOnAnotherDeviceIsReadHere) {
  logIn();
  for (const char* text : {"one", "two", "three"}) chenmoWrites(text);
  save([&](SaveContext& save) {
    auto* announced = save.create<UnRecvMessageList>();
    announced->setType(1);
    announced->setPersonId(idOf("chenmo"));
    announced->setRecvSid(1);
  });
  auto* row = chat()->recentChat();
  EXPECT_EQ(row->realUnReadNum(), 4);
  const qint64 second = main().first<SingleChatDetail>({"content = %@", "two"})->recvSid();
  auto read = [&](quint32 type, quint32 personId, quint32 chatId, qint64 recvSid, quint32 time) {
    auto states = std::make_shared<ReadStateSync>();
    states->time = time;
    states->addReadStateWithType(type, personId, chatId, quint64(recvSid));
    SessionService().handleReadStateSync(states);
    ManualClock::settle();
  };
  read(1, idOf("chenmo"), 0, 1, 900);  // that which was only announced
  EXPECT_EQ(row->realUnReadNum(), 3);
  read(1, idOf("chenmo"), 0, second, 1000);
  EXPECT_EQ(row->realUnReadNum(), 1);
  read(1, idOf("chenmo"), 0, chat()->recvSid(), 800);
  EXPECT_EQ(row->realUnReadNum(), 0);
  EXPECT_EQ(main().first<SystemSetting>()->readStateSyncTime(), 1000);

  save([&](SaveContext& save) {
    auto* group = save.create<GroupChat>();
    group->setChatId(40);
    group->setCreater(save.first<Person>({"personId = %u", idOf("chenmo")}));
    group->setStyle(kAtMeFlag);
    group->setUnReadNum(2);
    for (qint64 id : {500, 501}) {
      auto* message = save.create<GroupChatDetail>();
      message->setGroupChat(group);
      message->setRecvSid(id);
      message->setSender(group->creater());
    }
    RecentChat::updateOrCreateWithChat(group, save);
  });
  auto* group = main().first<GroupChat>();
  read(2, 999, 40, 501, 0);  // somebody else's chat of that number
  EXPECT_EQ(group->unReadNum(), 2);
  read(2, idOf("chenmo"), 40, 500, 0);
  EXPECT_EQ(group->unReadNum(), 1);
  EXPECT_TRUE(group->hasAtMe());
  read(2, idOf("chenmo"), 40, 501, 0);
  EXPECT_EQ(group->recentChat()->unReadNum(), 0);
  EXPECT_FALSE(group->hasAtMe());

  // A mention loses its marks as soon as it was read there; what was read here stays read.
  save([](SaveContext& save) {
    auto* group = save.first<GroupChat>();
    group->setStyle(kAtMeFlag);
    group->setUnReadNum(2);
    save.first<GroupChatDetail>({"recvSid = %d", 500})->setStyle("A" + kAtMeFlag);
  });
  read(2, idOf("chenmo"), 40, 499, 0);
  EXPECT_EQ(group->unReadNum(), 2);
  EXPECT_TRUE(group->hasAtMe());
  read(2, idOf("chenmo"), 40, 500, 0);
  EXPECT_EQ(group->unReadNum(), 1);
  EXPECT_FALSE(group->hasAtMe());
  EXPECT_EQ(main().count<GroupChatDetail>({"style CONTAINS %@", kAtMeFlag}), 0);
}

TEST_F(SessionServiceTest, OnlyWhatTheStoreLacksIsNotedAsMissing) {
  save([](SaveContext& save) {
    save.first<SystemSetting>()->setLastRecvSid(150);
    for (quint64 id : {99, 100, 203}) save.create<UnRecvMessageList>()->setRecvSid(id);
    save.create<SingleChatDetail>()->setRecvSid(201);
    save.create<SingleChatDetail>()->setSendSid(12);
  });
  const auto message = [](quint64 sendSid, quint64 recvSid, quint32 readState) {
    return wire::bytes(wire::LL{sendSid}, wire::LL{recvSid}, readState);
  };
  // As the server writes it: kinds with their conversations, each named by the ids that it has.
  MessageListSync list;
  ASSERT_TRUE(list.parseWithData(
      wire::bytes(wire::LL{100}, 3u) + wire::bytes(1u, 1u, 7u, 4u) + message(0, 0, 0) + message(11, 201, 0) +
      message(12, 202, 0) + message(13, 203, 1) + wire::bytes(2u, 1u, 3u, 40u, 1u) + message(14, 204, 0) +
      wire::bytes(18u, 2u) + message(15, 900, 1) + message(16, 205, 2)));
  save([&](SaveContext& save) { list.persistentInContext(save); });
  QStringList rows;
  for (auto* row : main().find<UnRecvMessageList>({}, "recvSid")) {
    rows.append(QString("%1 of %2,%3 in %4%5")
                    .arg(row->recvSid())
                    .arg(row->personId())
                    .arg(row->chatId())
                    .arg(row->type())
                    .arg(row->read() ? " read" : ""));
  }
  EXPECT_EQ(rows, (QStringList{"100 of 0,0 in 0", "203 of 7,0 in 1 read", "204 of 3,40 in 2",
                               "205 of 0,0 in 18 read"}));
  EXPECT_EQ(main().first<SystemSetting>()->lastRecvSid(), 205);
}

TEST_F(SessionServiceTest, ARefusedMessageIsFollowedByALineThatSaysSo) {
  write("hello");
  save([](SaveContext& save) { save.first<SingleChatDetail>()->setSendSid((1LL << 32) + 2); });
  auto refusal = std::make_shared<TempChatAnswerHandle>();
  refusal->to = idOf("chenmo");
  refusal->sendSidHigh = 1;
  refusal->sendSidLow = 2;
  SessionService().handleTempChatAnswer(refusal);
  clock.advance(5);
  refusal->sendSidLow = 3;  // never acknowledged
  SessionService().handleTempChatAnswer(refusal);
  ManualClock::settle();
  refusal->to = 99999;
  SessionService().handleTempChatAnswer(refusal);
  ManualClock::settle();
  const auto messages = main().find<SingleChatDetail>({}, "logTime");
  ASSERT_EQ(messages.size(), 3);
  EXPECT_NEAR(messages[1]->logTime() - messages[0]->logTime(), 0.0001, 0.00001);
  EXPECT_NEAR(messages[2]->logTime() - messages[0]->logTime(), 5.0001, 0.00001);
  EXPECT_EQ(messages[1]->style(), kNoticeMessageFlag);
  EXPECT_EQ(messages[1]->state(), kChatStateSucc);
}

TEST_F(SessionServiceTest, AnAnnouncementThatWaitsForAReceiptIsAMessageOfItsAuthor) {
  auto remind = [&](quint32 sid, quint32 time, quint32 senderId) {
    auto reminder = std::make_shared<AfficheReceiptRemind>();
    reminder->senderId = senderId;
    reminder->sidLow = sid;
    reminder->logTime = time;
    SessionService().handleAfficheReceiptRemind(reminder);
    ManualClock::settle();
  };
  const quint32 now = quint32(clock.since1970());
  remind(50, now, idOf("chenmo"));
  remind(50, now, idOf("chenmo"));
  remind(51, now, idOf("linyue"));
  remind(52, now, 99999);
  EXPECT_EQ(main().count<SingleChatDetail>(), 1);
  EXPECT_EQ(main().first<SingleChatDetail>()->style(), kNoticeMessageFlag) << "the author hasn't typed it";
  EXPECT_EQ(chat()->style(), kNoticeMessageFlag);
  EXPECT_EQ(chat()->unReadNum(), 1);
  EXPECT_EQ(sounds, (QStringList{"msg", "vibrate"}));
  // An older one leaves the conversation as it is, and the draft with it.
  save([](SaveContext& save) {
    save.first<SingleChat>()->setContent("newer");
    save.first<SingleChat>()->setInputContent("a draft");
  });
  remind(49, now - 100, idOf("chenmo"));
  EXPECT_EQ(chat()->content(), "newer");
  EXPECT_EQ(chat()->inputContent(), "a draft");
  EXPECT_EQ(chat()->recentChat()->unReadNum(), 2);
  EXPECT_NEAR(chat()->recentChat()->lastUpdateTime() + kSecondsFrom1970To2001, now, 0.1);
}
