// What comes while an open chat has no connection.
#include "app/chat/chat_room.h"
#include "platform/objects/save_context.h"
#include "platform/views/tree/application_notices.h"
#include "protocol/session/session_context.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/receiving/un_recv_message_list.h"

namespace {

class MissedMessages : public ChatRoom {
 protected:
  void say(const QString& text) {
    BaseChatSendVo message;
    message.type = 1;
    message.recverIds = {me()};
    message.context = text;
    service.im.chat().sendText(other(), message);
    phone.advance(1.1);
  }
  void say(int first, int last) {
    for (int i = first; i <= last; ++i) say(QString::number(i));
  }
  void setConnected(bool isConnected) {
    Reachability::fix(isConnected ? NetworkKind::kWifi : NetworkKind::kNone);
    phone.advance(5);
  }
  void fillOtherChats() {
    for (int i = 0; i < 800; ++i) {
      BaseChatSendVo message;
      message.type = 2;
      message.recverIds = {idOf("gaofei"), 1000 + quint32(i % 30), idOf("gaofei"), me()};
      message.context = QString::number(i);
      service.im.chat().sendText(idOf("gaofei"), message);
    }
  }
  // Of 80 messages the chat has the first 5 and the newest.
  void openWithMissed() {
    say(1, 5);
    stack()->popToRootViewControllerAnimated(false);
    setConnected(false);
    say(6, 80);
    setConnected(true);
    router::openChatWithPerson(person("pengbo"));
    phone.advance(1);
  }
  static QStringList shown() {
    QStringList texts;
    for (const BaseChat* message : messages()) texts << message->content();
    return texts;
  }
  static QStringList numbers(int first, int last) {
    QStringList texts;
    for (int i = first; i <= last; ++i) texts << QString::number(i);
    return texts;
  }
  // Back after an absence, the user opens the chat so long after his line is there again, and that is slow.
  void openAfterMissing(int first, int last, double delay, double wait) {
    stack()->popToRootViewControllerAnimated(false);
    phone.advance(1);
    setConnected(false);
    say(first, last);
    network.fate = [delay](bool, const QByteArray&) { return LoopbackNetwork::Copies{delay}; };
    Reachability::fix(NetworkKind::kWifi);
    phone.advance(wait);
    router::openChatWithPerson(person("pengbo"));
  }
  static QString firstInView() {
    const auto rows = chat().chatView()->indexPathsForVisibleRows();
    return rows.empty() ? QString() : messages()[rows.front().row]->content();
  }
  void scrollUp() {
    for (int i = 0; i < 6; ++i) phone.drag({160, 200}, {160, 500});
    phone.advance(3);
  }
};

TEST_F(MissedMessages, AllStandInTheirPlaceHoweverManyAndHoweverOftenTheConnectionBreaks) {
  say(1, 5);
  setConnected(false);
  say(6, 150);
  // It breaks again once the newest have come.
  int received = 0;
  network.fate = [&](bool fromClient, const QByteArray&) {
    return fromClient || ++received < 40 ? LoopbackNetwork::Copies{0} : LoopbackNetwork::Copies{};
  };
  setConnected(true);
  setConnected(false);
  network.fate = nullptr;
  setConnected(true);
  phone.advance(10);
  EXPECT_EQ(shown(), numbers(1, 150));
  EXPECT_TRUE(chat().chatView()->isScrollingAtBottom());
  EXPECT_TRUE(phone.shows("150"));
}

TEST_F(MissedMessages, AreNotPassedOverWhenTheServerFallsSilentWhileTheUserReadsUpwards) {
  openWithMissed();
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{}; };
  scrollUp();
  phone.advance(40);
  ASSERT_EQ(shown(), numbers(1, 5) + numbers(61, 80)) << "without the server there are no others";
  network.fate = nullptr;
  phone.advance(60);
  EXPECT_EQ(shown(), numbers(1, 80));
}

TEST_F(MissedMessages, AreAskedForAgainWhenTheServerStartsAnewBeforeItAnswers) {
  openWithMissed();
  // It still acknowledges the request for the page above.
  int heard = 0;
  network.fate = [&](bool isFromClient, const QByteArray&) {
    return isFromClient || heard++ == 0 ? LoopbackNetwork::Copies{0} : LoopbackNetwork::Copies{};
  };
  scrollUp();
  service.restart();
  network.fate = nullptr;
  say("81");
  phone.advance(60);
  for (int page = 0; page < 6; ++page) scrollUp();
  EXPECT_EQ(shown(), numbers(1, 81));
}

TEST_F(MissedMessages, ThoseBeforeTheFirstOneOfAnEmptyChatAreFoundAboveIt) {
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{0.1}; };
  Reachability::fix(NetworkKind::kNone);
  phone.advance(5);
  say(1, 4);
  Reachability::fix(NetworkKind::kWifi);
  phone.advance(0.25);
  say("5");
  phone.advance(15);
  network.fate = nullptr;
  EXPECT_EQ(shown(), numbers(1, 5));
}

// The server has brought only the newest, and the others come as the user reads upwards.
TEST_F(MissedMessages, AreAllToldInAnEmptyChat) {
  setConnected(false);
  say(1, 50);
  setConnected(true);
  tap("50条新消息");
  phone.advance(2);
  EXPECT_EQ(firstInView(), "1");
}

TEST_F(MissedMessages, AroundWhatTheUserHasWrittenInAnEmptyChatAreFoundInTheirPlace) {
  setConnected(false);
  say("1");
  phone.advance(1.5);
  for (const char* own : {"2", "4"}) {
    phone.type(own);
    phone.key(Qt::Key_Return);
    phone.advance(1);
    if (messages().size() == 1) say("3");
  }
  // The newest comes before them.
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{0.01}; };
  Reachability::fix(NetworkKind::kWifi);
  phone.advance(0.1);
  say("5");
  phone.advance(15);
  network.fate = nullptr;
  EXPECT_EQ(shown(), numbers(1, 5));
}

// The user has begun the conversation, and goes away with the chat open.
TEST_F(MissedMessages, FollowTheFirstTextOfTheChatWithoutAGapHoweverManyAnswerIt) {
  phone.type("1");
  phone.key(Qt::Key_Return);
  phone.advance(4);
  setConnected(false);
  say(2, 60);
  setConnected(true);
  EXPECT_EQ(shown(), numbers(1, 60));
}

// Of a long absence, on the way up by hand.
TEST_F(MissedMessages, AllStandBelowWhatTheUserHadWrittenBeforeThemWhenHeComesToIt) {
  say(1, 5);
  setConnected(false);
  phone.type("在吗");
  phone.key(Qt::Key_Return);
  phone.advance(1);
  stack()->popToRootViewControllerAnimated(false);
  say(6, 55);
  setConnected(true);
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{0.04}; };
  router::openChatWithPerson(person("pengbo"));
  for (int i = 0; i < 30 && !shown().contains("在吗"); ++i) {
    phone.drag({160, 150}, {160, 500});
    phone.advance(0.4);
  }
  network.fate = nullptr;
  EXPECT_EQ(shown().mid(shown().indexOf("在吗")), QStringList{"在吗"} + numbers(6, 55));
}

TEST_F(MissedMessages, StandAboveWhatTheUserHasWrittenBeforeTheyCame) {
  say(1, 5);
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{}; };
  say(6, 8);
  phone.type("9");
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_EQ(shown(), numbers(1, 5) + QStringList{"9"});
  network.fate = nullptr;
  phone.advance(20);
  EXPECT_EQ(shown(), numbers(1, 9));
  EXPECT_TRUE(phone.shows("9"));
}

// The server gets the user's text after it has sent its own.
TEST_F(MissedMessages, StandAtTheTopOnceTheTextAboveThemHasMovedBelow) {
  network.fate = [](bool isFromClient, const QByteArray&) {
    return isFromClient ? LoopbackNetwork::Copies{} : LoopbackNetwork::Copies{0};
  };
  const QString question = QString("在吗？").repeated(40), answer = QString("稍等。").repeated(120);
  phone.type(question);
  phone.key(Qt::Key_Return);
  say(answer);
  phone.key(Qt::Key_PageUp);
  phone.key(Qt::Key_PageUp);
  ASSERT_EQ(shown(), QStringList({question, answer}));
  network.fate = nullptr;
  phone.advance(20);
  EXPECT_EQ(shown(), QStringList({answer, question}));
  EXPECT_EQ(chat().chatView()->contentOffset().y(), 0) << "nothing but an empty space is above them";
}

// What he has written since stands at the lower edge.
TEST_F(MissedMessages, LeaveWhatTheUserReadsAboveThemWhereItIs) {
  say(1, 20);
  setConnected(false);
  say(21, 50);
  phone.advance(60);  // so that the time always stands above his own
  phone.type("在吗");
  phone.key(Qt::Key_Return);
  phone.advance(2);
  phone.wheel({160, 300}, {0, 60});
  phone.advance(1);
  ASSERT_TRUE(phone.shows("在吗"));
  const auto place = [this] {
    const View* text = phone.viewShowing("17");
    return text ? ScreenDriver::middleOf(*text).y() : 0;
  };
  const double before = place();
  ASSERT_GT(before, 0);
  setConnected(true);
  EXPECT_EQ(shown(), numbers(1, 50) << "在吗");
  EXPECT_NEAR(place(), before, 0.5);
  phone.keepPicture("missed-below");
}

TEST_F(MissedMessages, StandWhereTheyWillStandWhenTheChatIsOpenedAgainWhateverBecameOfHisOwn) {
  say(1, 5);
  const auto write = [this](const char* text) {
    phone.type(text);
    phone.key(Qt::Key_Return);
  };
  // Of the first the acknowledgement is lost, the second never leaves.
  network.fate = [](bool isFromClient, const QByteArray&) {
    return isFromClient ? LoopbackNetwork::Copies{1} : LoopbackNetwork::Copies{};
  };
  write("6");
  phone.advance(0.5);
  say("7");
  Reachability::fix(NetworkKind::kNone);
  phone.advance(2);
  write("8");
  phone.advance(2);
  say(9, 10);
  network.fate = nullptr;
  setConnected(true);
  const QStringList before = shown();
  EXPECT_EQ(before.size(), 10);
  EXPECT_EQ(before.mid(7), numbers(8, 10));
  stack()->popToRootViewControllerAnimated(false);
  router::openChatWithPerson(person("pengbo"));
  phone.advance(1);
  EXPECT_EQ(shown(), before);
}

TEST_F(MissedMessages, AreToldWithTheUnreadOnesAboveThemUnlessTheUserHasReadOn) {
  struct Case {
    int readMeanwhile;
    const char *mark, *first;
    double delay;  // over a long line the newest come well before the others
  };
  for (const Case& c : {Case{0, "70条新消息", "11", 0}, Case{5, "40条新消息", "46", 0},
                        Case{0, "70条新消息", "11", 0.02}, Case{5, "40条新消息", "46", 0.02}}) {
    SCOPED_TRACE(c.mark);
    say(1, 10);
    stack()->popToRootViewControllerAnimated(false);
    phone.advance(1);
    say(11, 40);
    router::openChatWithPerson(person("pengbo"));
    phone.advance(1);
    EXPECT_TRUE(phone.shows("30条新消息"));
    say(41, 40 + c.readMeanwhile);
    setConnected(false);
    say(41 + c.readMeanwhile, 80 + c.readMeanwhile);
    network.fate = [&](bool, const QByteArray&) { return LoopbackNetwork::Copies{c.delay}; };
    setConnected(true);
    network.fate = nullptr;
    tap(c.mark);
    phone.advance(2);
    EXPECT_EQ(firstInView(), c.first);
  }
}

// The user works in another window, and his connection breaks meanwhile.
TEST_F(MissedMessages, AreToldWithThoseThatHadComeUnseenBefore) {
  say(1, 5);
  postNotification(kApplicationWillResignActiveNotification);
  say(6, 18);
  setConnected(false);
  say(19, 56);
  setConnected(true);
  postNotification(kApplicationDidBecomeActiveNotification);
  phone.advance(2);
  tap("51条新消息");
  phone.advance(2);
  EXPECT_EQ(firstInView(), "6");
}

// Whoever opens the chat just then sees the first of them pushed out of view at once.
TEST_F(MissedMessages, AreToldWhenTheyComeWhileTheChatOpens) {
  int known = 0;
  for (const double wait : {0.15, 0.3, 0.45, 0.6, 0.75}) {
    SCOPED_TRACE(wait);
    say(known + 1, known + 8);
    openAfterMissing(known + 9, known + 28, 0.01, wait);
    phone.advance(5);
    network.fate = nullptr;
    tap("20条新消息");
    EXPECT_EQ(firstInView(), QString::number(known + 9));
    known += 28;
  }
}

// A colleague writes on just as the network is back, and the user sees that before the others come above it.
TEST_F(MissedMessages, AreToldFromTheFirstOnThoughTheUserHasSeenANewerOne) {
  struct Case {
    double wait, newer;
  };
  int known = 0;
  for (const Case& c : {Case{0.05, 0.54}, Case{0.05, 0.73}, Case{0.05, 0.94}, Case{0.62, 0.13}}) {
    SCOPED_TRACE(c.newer);
    say(known + 1, known + 3);
    openAfterMissing(known + 4, known + 33, 0.06, c.wait);
    phone.advance(c.newer);
    say(QString::number(known + 34));
    phone.advance(10);
    network.fate = nullptr;
    tap("31条新消息");
    phone.advance(2);
    EXPECT_EQ(firstInView(), QString::number(known + 4));
    known += 34;
  }
}

// Far away from the server the newest come one by one, and the first of these are seen at once.
TEST_F(MissedMessages, AreToldFromTheFirstOnThoughTheUserHasSeenSomeOfTheNewest) {
  say(1, 10);
  setConnected(false);
  say(11, 60);
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{0.1}; };
  Reachability::fix(NetworkKind::kWifi);
  phone.advance(20);
  network.fate = nullptr;
  tap("50条新消息");
  phone.advance(2);
  EXPECT_EQ(firstInView(), "11");
}

TEST_F(MissedMessages, AreToldFromTheFirstOnThoughTheUserHasWrittenWithoutAConnection) {
  int known = 0;
  for (const bool staysOpen : {true, false}) {
    SCOPED_TRACE(staysOpen);
    say(known + 1, known + 3);
    setConnected(false);
    say(known + 4, known + 16);
    for (const char* own : {"在吗", "没有网络", "稍后再说"}) {
      phone.type(own);
      phone.key(Qt::Key_Return);
      phone.advance(1);
    }
    if (!staysOpen) stack()->popToRootViewControllerAnimated(false);
    setConnected(true);
    if (!staysOpen) router::openChatWithPerson(person("pengbo"));
    phone.advance(1);
    tap("13条新消息");
    phone.advance(2);
    EXPECT_EQ(firstInView(), QString::number(known + 4));
    known += 16;
  }
}

// A colleague writes on while what he has written before still waits at the server.
TEST_F(MissedMessages, AreToldOnceAllTheSameWhenANewerOneHasComeBeforeThem) {
  int known = 0;
  for (const bool isOpenBefore : {false, true}) {
    SCOPED_TRACE(isOpenBefore);
    say(known + 1, known + 10);
    stack()->popToRootViewControllerAnimated(false);
    router::openChatWithPerson(person("suqing"));
    phone.advance(1);
    setConnected(false);
    fillOtherChats();
    say(known + 11, known + 80);
    network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{0.15}; };
    setConnected(true);
    phone.advance(5);
    if (isOpenBefore) router::openChatWithPerson(person("pengbo"));
    say(QString::number(known + 81));
    if (!isOpenBefore) router::openChatWithPerson(person("pengbo"));
    phone.advance(60);
    network.fate = nullptr;
    tap("71条新消息");
    EXPECT_EQ(firstInView(), QString::number(known + 11));
    known += 81;
  }
}

TEST_F(MissedMessages, AreSeenToComeOnTheWayToTheFirstUnreadOneUnlessTheUserWritesMeanwhile) {
  for (const bool writes : {false, true}) {
    SCOPED_TRACE(writes);
    openWithMissed();
    network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{0.05}; };
    ASSERT_TRUE(phone.tapText("75条新消息"));
    phone.advance(1);
    EXPECT_TRUE(chat().chatView()->isLoadingViewInSight());
    if (writes) chat().sendText("稍后看", {});
    phone.advance(20);
    network.fate = nullptr;
    EXPECT_EQ(phone.viewShowing("稍后看") != nullptr, writes);
    EXPECT_EQ(phone.viewShowing("6") != nullptr, !writes);
  }
}

// After a holiday, far away from the server.
TEST_F(MissedMessages, OfTheChatOnTheScreenComeBeforeThoseOfOthers) {
  const auto isReceiving = [] {
    return SessionContext::contextWithIdentifier(kWServerContext).connectState() ==
           SessionContext::kReceiving;
  };
  say(1, 5);
  setConnected(false);
  fillOtherChats();
  say(6, 8);
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{0.03}; };
  setConnected(true);
  EXPECT_EQ(shown(), numbers(1, 8));
  EXPECT_TRUE(isReceiving());
  network.fate = nullptr;
}

// After a long absence, far away from the server.
TEST_F(MissedMessages, OfAnOpenedChatDontWaitForThoseOfOthers) {
  int known = 0;
  for (const bool areOldest : {false, true}) {
    SCOPED_TRACE(areOldest);
    say(known + 1, known + 5);
    stack()->popToRootViewControllerAnimated(false);
    router::openChatWithPerson(person("suqing"));
    phone.advance(1);
    setConnected(false);
    if (areOldest) say(known + 6, known + 80);
    fillOtherChats();
    if (!areOldest) say(known + 6, known + 80);
    network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{0.05}; };
    setConnected(true);
    router::openChatWithPerson(person("pengbo"));
    phone.advance(1);
    for (int page = 0; page < 8; ++page) scrollUp();
    known += 80;
    EXPECT_EQ(shown(), numbers(1, known));
    EXPECT_GT(accountStore().main().count<UnRecvMessageList>("recvWhenLogin=YES"), 100);
    network.fate = nullptr;
    phone.advance(30);
  }
}

// However many lie between what the open chat shows, far away from the server.
TEST_F(MissedMessages, LetWhatIsWrittenMeanwhileThrough) {
  say(1, 5);
  setConnected(false);
  say(6, 400);
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{0.15}; };
  setConnected(true);
  phone.advance(30);
  for (const char* text : {"401", "402", "403"}) {
    say(text);
    phone.advance(8);
    EXPECT_EQ(shown().last(), text);
  }
  EXPECT_LT(messages().size(), 300) << "the others are still to come";
  network.fate = nullptr;
  phone.advance(30);
  EXPECT_EQ(shown(), numbers(1, 403));
}

TEST_F(MissedMessages, OneThatTheServerNoLongerHasHidesNoOlderOnes) {
  accountStore().save([id = chat().singleOrGroupChat()->objectID(), this](SaveContext& save) {
    auto* conversation = save.object<SingleChat>(id);
    for (int i = 1; i <= 30; ++i) {
      auto* message = save.create<SingleChatDetail>();
      message->setSingleChat(conversation);
      message->setSender(conversation->partners().first());
      message->setContent(QString::number(i));
      message->setLogTime(700000000 + i * 60);
      message->setRecvSid(1000 + i * 10);
      message->setState(kChatStateRecv | kChatStateSucc);
      conversation->setRecvSid(message->recvSid());
    }
    auto* gone = save.create<UnRecvMessageList>();
    gone->setType(1);
    gone->setPersonId(other());
    gone->setRecvSid(1155);
    gone->setRead(true);
  });
  stack()->popToRootViewControllerAnimated(false);
  phone.advance(1);
  router::openChatWithPerson(person("pengbo"));
  phone.advance(1);
  for (int page = 0; page < 3; ++page) scrollUp();
  EXPECT_EQ(shown(), numbers(1, 30));
}

}  // namespace
