// What counts as read, here and on the user's other devices.
#include "app/history/history_test.h"
#include "chat/input/input_bar.h"
#include "chat/screen/chat_view_controller.h"
#include "platform/base/folders.h"
#include "platform/base/localized.h"
#include "platform/base/notification_center.h"
#include "platform/views/controls/button.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/screen.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/public_group_chat_detail.h"
#include "store/conversations/recent_chat.h"
#include "store/feed/feed_notices.h"
#include "store/feed/message_list.h"
#include "store/items/broad_cast.h"
#include "store/items/oa_msg.h"
#include "store/items/sys_chat.h"
#include "store/receiving/read_report.h"
#include "store/receiving/un_recv_message_list.h"
#include "utilities/images.h"

#include <functional>
#include <QDir>
#include <QImage>
#include <QScopeGuard>

namespace {

class Reading : public HistoryTest {
 protected:
  static constexpr quint16 kReadState = 215;

  ChatViewController& chat() { return *top<ChatViewController>(); }
  void open(BaseChat* conversation) {
    router::openChat(conversation);
    phone.advance(2);
  }
  void turnAway() {
    postNotification(kApplicationWillResignActiveNotification);
    phone.advance(1);
  }
  void comeBack() {
    postNotification(kApplicationDidBecomeActiveNotification);
    phone.advance(2);
  }
  // The end of the program, in whatever it was busy with.
  void kill() {
    accountStore().close();
    main()->dismissSelfAnimated(false);
    phone.advance(1);
  }
  // The next to sign in has another device.
  static void takeAnotherDevice() {
    for (const QString& folder : QDir(folders::documents()).entryList(QDir::Dirs | QDir::NoDotAndDotDot))
      QDir(folders::documents() + '/' + folder).removeRecursively();
  }
  static qint64 unread() {
    return RecentChat::totalUnReadNum(rows()) + rows().count<MessageList>(MessageList::unread());
  }
  bool serverKnowsAsRead(const BaseChat& conversation) const {
    for (const ReadState& kind : service.im.post().readStates(idOf("zhangwei"), 0).readStates) {
      for (const ChatReadState& state : kind.chatReadStates) {
        if (state.recvSid == quint64(conversation.recvSid())) return true;
      }
    }
    return false;
  }
  quint32 makeGroup() {
    return service.im.groups().create("发布小组", {}, idOf("zhangwei"),
                                      {idOf("zhangwei"), idOf("suqing"), idOf("chenmo"), idOf("malong")});
  }
  void sayInGroup(quint32 group, const QString& text, bool mentions = false) {
    BaseChatSendVo message;
    message.type = 5;
    message.recverIds = {group};
    message.context = text;
    if (mentions) message.atInfos = {{{0, idOf("zhangwei")}}};
    service.im.chat().sendText(idOf("suqing"), message);
    phone.advance(0.1);
  }
};

}  // namespace

TEST_F(Reading, WhatWasReadWithoutAConnectionStaysReadHereAndOnTheOtherDevices) {
  enter();
  say("chenmo", "早");
  open(chatWith("陈默"));
  goHome();
  for (const char* text : {"会议改到三点", "带上合同"}) say("chenmo", text);
  BaseChatSendVo broadcast;
  broadcast.type = 3;
  broadcast.recverIds = {idOf("zhangwei")};
  broadcast.context = QString("%1\n明早停电").arg(idOf("zhangwei"));
  service.im.chat().sendText(idOf("malong"), broadcast);
  service.im.chat().sendOaNotice(idOf("zhangwei"), "审批", "赵雪梅", "待办", "<p>报销单</p>");
  service.im.chat().sendSystemMessage(idOf("zhangwei"), "停机维护", "今晚 22:00");
  AffiCheMsgContent holiday;
  holiday.title = "放假";
  service.app.announcements().publish(idOf("zhaoxuemei"), holiday);
  const quint32 post = service.app.feed().post({.authorId = idOf("zhangwei"), .content = "第一次出海"});
  phone.advance(1);
  service.app.feed().like(post, idOf("chenmo"));
  for (const char* asker : {"xiaran", "hejing"})
    service.im.friends().tellOfRequest(idOf("zhangwei"), idOf(asker), "你好");
  phone.advance(3);
  EXPECT_EQ(unread(), 9);

  setOnline(false);
  phone.advance(3);
  open(chatWith("陈默"));
  goHome();
  tap("验证消息");
  goHome();
  for (BaseChat* item : rows().find<BaseChat>("unReadNum > 0 and recentChat != nil"))
    item->clearUnReadNumAndSaveIfNeed();
  FeedNotices::readDongtaiMessage();
  phone.advance(1);
  EXPECT_EQ(unread(), 0);
  kill();

  setOnline(true);
  enter();
  phone.advance(10);
  EXPECT_EQ(unread(), 0);
  EXPECT_EQ(rows().count<ReadReport>(), 0);
  kill();
  takeAnotherDevice();
  enter();
  phone.advance(10);
  EXPECT_EQ(messagesWith("陈默"), 3);
  EXPECT_EQ(unread(), 0);
  service.app.feed().removePost(post);
}

TEST_F(Reading, AnOpenChatIsReadOnlyWhileTheUserSeesItAndTheServerHearsOnceForManyMessages) {
  enter();
  say("chenmo", "早");
  open(chatWith("陈默"));
  phone.advance(5);
  const BaseChat& conversation = *chat().singleOrGroupChat();
  sent.clear();
  for (int i = 0; i < 5; ++i) say("chenmo", QString("在吗 %1").arg(i));
  phone.advance(1);
  EXPECT_EQ(conversation.unReadNum(), 0);
  EXPECT_EQ(sent.count(kReadState), 0);
  phone.advance(4);
  EXPECT_EQ(sent.count(kReadState), 1);
  EXPECT_TRUE(serverKnowsAsRead(conversation));

  const auto staysUnread = [&](const char* while_) {
    SCOPED_TRACE(while_);
    say("chenmo", while_);
    phone.advance(5);
    EXPECT_EQ(conversation.unReadNum(), 1);
    EXPECT_FALSE(serverKnowsAsRead(conversation));
  };
  turnAway();
  staysUnread("minimised");
  comeBack();
  EXPECT_EQ(conversation.unReadNum(), 0);
  {
    const Screen behindOthers;
    staysUnread("behind another window");
    turnAway();  // a screen that locks itself reads nothing
    EXPECT_EQ(conversation.unReadNum(), 1);
  }
  comeBack();
  EXPECT_EQ(conversation.unReadNum(), 0);
  router::openChatWithPerson(named("苏晴"));
  phone.advance(1);
  staysUnread("below another chat");
  back();
  open(chatWith("陈默"));
  EXPECT_EQ(conversation.unReadNum(), 0);

  // The server ends the session, and the program closes the chat.
  {
    const Screen behindOthers;
    say("chenmo", "看到了吗");
    sendAway("zhangwei", 6);
  }
  tap(localized("confirm"));
  enter();
  EXPECT_EQ(chatWith("陈默")->unReadNum(), 1);
}

TEST_F(Reading, AMentionThatNobodySawHasItsBanner) {
  const quint32 id = makeGroup();
  enter();
  for (int i = 0; i < 12; ++i) sayInGroup(id, QString("群 %1").arg(i));
  open(rows().first<PublicGroupChat>({"name = %@", "发布小组"}));
  turnAway();
  sayInGroup(id, " 请你看一下", true);
  for (int i = 0; i < 20; ++i) sayInGroup(id, QString("后来 %1").arg(i));
  phone.advance(2);
  comeBack();
  EXPECT_SHOWS("[有人@我]苏晴：@张伟 请你看一下");
  EXPECT_SHOWS("后来 19");
  // The chat counts as read, which the server tells after each login.
  phone.advance(5);
  for (const bool isOnline : {false, true}) setOnline(isOnline);
  phone.advance(5);
  sayInGroup(id, "还在吗");
  phone.advance(2);
  EXPECT_SHOWS("[有人@我]苏晴：@张伟 请你看一下");

  // One that comes before the user's eyes needs none.
  chat().back(false);
  phone.advance(1);
  open(rows().first<PublicGroupChat>({"name = %@", "发布小组"}));
  sayInGroup(id, " 还有这个", true);
  phone.advance(2);
  EXPECT_SHOWS(" 还有这个");
  EXPECT_EQ(rows().count<PublicGroupChatDetail>({"style CONTAINS %@", kAtMeFlag}), 0);
}

TEST_F(Reading, WhatIsOutOfViewButForTheGapBelowItIsToldUntilTheUserScrollsThere) {
  const quint32 id = makeGroup();
  sayInGroup(id, " 请你看一下", true);
  for (const char* text : {"1\n2\n3", "1\n2\n3", "1\n2\n3", "1\n2"}) sayInGroup(id, text);
  enter();
  tap("发布小组");
  phone.advance(1);
  EXPECT_SHOWS("5条新消息");
  EXPECT_SHOWS("[有人@我]苏晴：@张伟 请你看一下");
  for (int i = 0; i < 8; ++i) phone.wheel({160, 300}, {0, 5});
  phone.advance(1);
  EXPECT_FALSE(phone.shows("条新消息"));
  EXPECT_FALSE(phone.shows("[有人@我]"));
}

TEST_F(Reading, AMentionIsToldHoweverMuchWasWrittenAfterItOvernight) {
  const quint32 id = makeGroup();
  sayInGroup(id, " 请你看一下", true);
  for (int i = 0; i < 150; ++i) sayInGroup(id, QString("后来 %1").arg(i));
  enter();
  EXPECT_SHOWS("[有人@我]苏晴：后来 149");
  tap("发布小组");
  phone.advance(1);
  EXPECT_SHOWS("[有人@我]苏晴：@张伟 请你看一下");
}

TEST_F(Reading, AMentionIsToldHoweverMuchWasWrittenInAnotherGroupSince) {
  const quint32 id = makeGroup();
  sayInGroup(id, " 请你看一下", true);
  for (int i = 0; i < 30; ++i) sayInGroup(id, QString("后来 %1").arg(i));
  const quint32 alarms =
      service.im.groups().create("告警", {}, idOf("suqing"), {idOf("zhangwei"), idOf("suqing")});
  for (int i = 0; i < 6000; ++i) sayInGroup(alarms, "磁盘已满");
  enter();
  EXPECT_SHOWS("[有人@我]苏晴：后来 29");
}

TEST_F(Reading, MentionsAreLookedForWithoutHoldingUpNewMessagesOnALongWay) {
  const quint32 id = makeGroup();
  for (int i = 0; i < 400; ++i) sayInGroup(id, QString("群 %1").arg(i));
  const QScopedValueRollback farAway(network.fate, LoopbackNetwork::Fate([](bool, const QByteArray&) {
                                       return LoopbackNetwork::Copies{0.15};
                                     }));
  enter();
  phone.advance(45);
  sendFrom("chenmo", "在吗");
  phone.advance(4);
  EXPECT_SHOWS("在吗");
  EXPECT_GT(rows().count<UnRecvMessageList>(), 100) << "the search should still go on";
}

TEST_F(Reading, WhoComesBackToAnOpenChatIsLedToTheFirstMessageThatCameMeanwhile) {
  enter();
  for (int i = 0; i < 4; ++i) say("chenmo", QString("早上 %1").arg(i));
  open(chatWith("陈默"));
  ChatView& table = *chat().chatView();
  struct Absence {
    const char* name;
    std::function<void()> begin, end;
  };
  const Absence absences[] = {{"away", [this] { turnAway(); }, [this] { comeBack(); }},
                              {"asleep", [this] { setOnline(false); }, [this] { setOnline(true); }},
                              {"on another screen", [this] { tapRightItem(); }, [this] { back(); }}};
  const auto miss = [this](const Absence& absence, int count) {
    absence.begin();
    phone.advance(1);
    for (int i = 0; i < count; ++i) say("chenmo", QString("中午 %1").arg(i));
    absence.end();
    phone.advance(3);
    EXPECT_TRUE(phone.shows(QString("中午 %1").arg(count - 1)));
  };
  for (const Absence& absence : absences) {
    SCOPED_TRACE(absence.name);
    miss(absence, 30);
    say("chenmo", "回来了吗");
    tap("30条新消息");
    phone.advance(1);
    const auto rows = table.indexPathsForVisibleRows();
    ASSERT_FALSE(rows.empty());
    EXPECT_EQ(table.chatArray[rows.front().row]->content(), "中午 0");
    phone.type("来了");
    phone.key(Qt::Key_Return);
    phone.advance(1);
    miss(absence, 2);
    EXPECT_FALSE(phone.shows("条新消息")) << "they can all be seen";
  }
}

TEST_F(Reading, WhoComesBackIsToldOfWhatTheNewestMessageIsJustPushingOutOfView) {
  enter();
  say("chenmo", "早");
  open(chatWith("陈默"));
  for (int i = 0; i < 10; ++i) say("chenmo", QString("早上 %1").arg(i));
  phone.advance(1);
  turnAway();
  say("chenmo", "会议改到三点");
  sendFrom("chenmo", QString("方案又改了一遍。").repeated(40));
  phone.advance(0.1);
  comeBack();
  EXPECT_TRUE(phone.shows("2条新消息"));
  EXPECT_EQ(unread(), 0);
}

TEST_F(Reading, WhatPicturesPushOutOfViewAsTheyComeIsToldAndReached) {
  enter();
  for (int i = 0; i < 12; ++i) say("chenmo", QString("早上 %1").arg(i));
  open(chatWith("陈默"));
  const auto endFaults = qScopeGuard([this] { service.attachments.setFaults({}); });
  QImage photo(300, 400, QImage::Format_RGB32);
  photo.fill(Qt::darkGreen);
  const std::pair<std::function<void()>, std::function<void()>> absences[] = {
      {[this] { goHome(); }, [this] { tap("陈默"); }}, {[this] { tapRightItem(); }, [this] { back(); }}};
  for (const auto& [leave, comeBack] : absences) {
    leave();
    service.attachments.setFaults({.stallAt = 0});
    say("chenmo", "先看说明");
    for (int i = 0; i < 3; ++i) {
      const AttachInfoVo file = service.offerAttachment(idOf("chenmo"), "photo", images::jpegData(photo));
      say("chenmo", QString("[\\INSPICID:%1]").arg(file.attachId), "zhangwei", {file});
    }
    comeBack();
    phone.advance(2);
    EXPECT_SHOWS("先看说明");
    EXPECT_FALSE(phone.shows("条新消息"));
    service.attachments.setFaults({});
    phone.advance(3);
    EXPECT_FALSE(phone.shows("先看说明"));
    tap("4条新消息");
    phone.advance(1);
    EXPECT_SHOWS("先看说明");
    phone.type("好");
    phone.key(Qt::Key_Return);
    phone.advance(1);
  }
}

TEST_F(Reading, TheWayToAMentionIsNotCutOffByWhatOthersWriteMeanwhile) {
  const quint32 id = makeGroup();
  enter();
  sayInGroup(id, " 请你看一下", true);
  for (int i = 0; i < 40; ++i) sayInGroup(id, QString("后来 %1").arg(i));
  open(rows().first<PublicGroupChat>({"name = %@", "发布小组"}));
  sayInGroup(id, "还有");
  phone.tapText("[有人@我]苏晴：@张伟 请你看一下");
  for (int i = 0; i < 20; ++i) sayInGroup(id, QString("正在写 %1").arg(i));
  phone.advance(2);
  EXPECT_SHOWS("@张伟 请你看一下");
}

TEST_F(Reading, WhoTurnsToOlderMessagesIsNotTakenBackByTheOneThatHasJustCome) {
  enter();
  for (int i = 0; i < 15; ++i) say("chenmo", QString("消息 %1").arg(i));
  const auto isAtEndAfter = [this](const std::function<void()>& move) {
    open(chatWith("陈默"));
    sendFrom("chenmo", "还有");
    phone.advance(0.1);
    move();
    phone.advance(2);
    const bool isAtEnd = chat().chatView()->isScrollingAtBottom();
    EXPECT_EQ(phone.viewShowing("1") == nullptr, isAtEnd) << "the mark tells of the one that he hasn't seen";
    goHome();
    return isAtEnd;
  };
  EXPECT_FALSE(isAtEndAfter([this] { phone.drag({160, 150}, {160, 400}); }));
  EXPECT_FALSE(isAtEndAfter([this] { phone.wheel({160, 250}, {0, 150}); }));
  EXPECT_FALSE(isAtEndAfter([this] { phone.key(Qt::Key_PageUp); }));
  EXPECT_TRUE(isAtEndAfter([this] { phone.drag({160, 150}, {160, 165}, 0.6); }));  // he reads on there
}

TEST_F(Reading, ADragThatClosesThePanelGoesOnWhateverWasWrittenAboveIt) {
  enter();
  for (int i = 0; i < 15; ++i) say("chenmo", QString("消息 %1").arg(i));
  open(chatWith("陈默"));
  ChatView& table = *chat().chatView();
  const auto end = [&] { return table.contentHigh() - table.contentOffset().y() - table.height(); };
  for (const char* text : {"我也去。我也去。我也去。我也去。", ""}) {
    phone.tapView(*chat().inputBar()->emotionButton());
    phone.advance(1);
    phone.key(Qt::Key_A, Qt::ControlModifier);
    phone.key(Qt::Key_Backspace);
    phone.type(text);
    phone.advance(1);
    EXPECT_NEAR(end(), 0, 1) << text;
    phone.drag({160, 100}, {160, 200});
    phone.advance(2);
    EXPECT_GT(end(), 90) << text;
    phone.drag({160, 350}, {160, 100}, 0.1);
    phone.advance(3);
  }
}

// It pushes the upper messages out of the screen.
TEST_F(Reading, WhatTheOpenPanelHidesIsToldAndReachedLikeAllThatLiesAbove) {
  const quint32 id = makeGroup();
  enter();
  open(rows().first<PublicGroupChat>({"name = %@", "发布小组"}));
  const auto isInSight = [this](const QString& text) {
    const View* const found = phone.viewShowing(text);
    return found && ScreenDriver::middleOf(*found).y() > 64;
  };
  const auto togglePanel = [this] {
    phone.tapView(*chat().inputBar()->emotionButton());
    phone.advance(2);
  };
  struct Case {
    int count;
    bool mentions;
    QString mark, first;
  };
  const Case cases[] = {{30, false, "30条新消息", " 请看一下"},
                        {5, false, "5条新消息", " 请看一下"},
                        {5, true, "[有人@我]苏晴：@张伟 请看一下", "@张伟 请看一下"}};
  for (const Case& c : cases) {
    for (const bool closesPanel : {false, true}) {
      SCOPED_TRACE(qPrintable(c.mark));
      for (int i = 0; i < 10; ++i) sayInGroup(id, QString("早上 %1").arg(i));
      phone.advance(2);
      togglePanel();
      turnAway();
      sayInGroup(id, c.first.right(5), c.mentions);
      for (int i = 1; i < c.count; ++i) sayInGroup(id, QString("后来 %1").arg(i));
      phone.advance(2);
      comeBack();
      EXPECT_TRUE(phone.shows(c.mark));
      EXPECT_FALSE(isInSight(c.first));
      if (closesPanel) {
        togglePanel();
        EXPECT_EQ(phone.shows(c.mark), !isInSight(c.first));
      } else {
        tap(c.mark);
        phone.advance(1);
        EXPECT_TRUE(isInSight(c.first));
      }
      phone.type("来了");
      phone.key(Qt::Key_Return);
      phone.advance(2);
    }
  }
}

TEST_F(Reading, TheNewestMessageStaysAboveTheBarWhenTypingBringsTheDraftBack) {
  enter();
  for (int i = 0; i < 15; ++i) say("chenmo", QString("消息 %1").arg(i));
  open(chatWith("陈默"));
  const auto end = [&] {
    const ChatView& table = *chat().chatView();
    return table.contentSize().height() - table.contentOffset().y() - table.height();
  };
  const QString lines = QString("我也去。").repeated(8);
  phone.type(lines);
  for (const bool replaces : {false, true}) {
    phone.tapView(*chat().inputBar()->voiceButton());
    phone.advance(1);
    if (replaces) phone.key(Qt::Key_A, Qt::ControlModifier);
    phone.type(replaces ? "好" : lines);  // while the bar still moves
    phone.advance(1);
    EXPECT_NEAR(end(), 0, 1) << replaces;
  }
}

TEST_F(Reading, WhoReadsTheNewestOfALivelyChatGoesOnDoingSo) {
  enter();
  for (int i = 0; i < 15; ++i) say("chenmo", QString("消息 %1").arg(i));
  open(chatWith("陈默"));
  const auto write = [this](int count) {
    for (int i = 0; i < count; ++i) {
      sendFrom("chenmo", "收到");
      phone.advance(0.2);
    }
  };
  ChatView& table = *chat().chatView();
  write(20);
  EXPECT_LT(table.contentHigh() - table.contentOffset().y() - table.height(), 200) << "there was no pause";

  const std::vector<std::pair<const char*, std::function<void()>>> moves{
      {"the wheel turned towards the end",
       [this] {
         phone.wheel({160, 250}, {0, -60});
       }},
      {"the end pulled up",
       [this] {
         phone.drag({160, 400}, {160, 340}, 0.1);
       }},
      {"a text of several lines", [this] { phone.type(QString("我也去。").repeated(15)); }},
  };
  for (const auto& [name, move] : moves) {
    for (const int before : {0, 1, 2}) {
      write(before);
      move();
      write(3);
      phone.advance(5);
      EXPECT_TRUE(table.isScrollingAtBottom()) << name << " after " << before;
    }
  }
}

TEST_F(Reading, ALongTextIsReadFromItsBeginningWhateverComesMeanwhile) {
  enter();
  say("chenmo", QString("开头 %1").arg(QString("很长的说明。").repeated(120)));
  open(chatWith("陈默"));
  for (int i = 0; i < 3; ++i) phone.drag({160, 150}, {160, 450});
  phone.advance(3);
  const double top = chat().chatView()->contentOffset().y();
  say("chenmo", "看完了吗");
  phone.advance(2);
  EXPECT_EQ(chat().chatView()->contentOffset().y(), top);
}

TEST_F(Reading, TwoChatsOnTheStackBothFollowTheirNewestMessage) {
  enter();
  for (int i = 0; i < 15; ++i) {
    say("chenmo", QString("陈 %1").arg(i));
    say("suqing", QString("苏 %1").arg(i));
  }
  open(chatWith("陈默"));
  const auto below = chat().chatView();
  open(chatWith("苏晴"));
  for (int round = 0; round < 3; ++round) {
    say("suqing", QString("新消息 %1").arg(round));
    say("chenmo", "给另一个会话的");
    phone.advance(1);
    EXPECT_TRUE(chat().chatView()->isScrollingAtBottom()) << round;
    EXPECT_TRUE(below->isScrollingAtBottom()) << round;
  }
}

TEST_F(Reading, ALateAnswerOfTheServerTakesNobodyAwayFromOlderMessages) {
  enter();
  for (int i = 0; i < 15; ++i) say("chenmo", QString("消息 %1").arg(i));
  open(chatWith("陈默"));
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{3}; };
  phone.type("我找一下");
  phone.key(Qt::Key_Return);
  phone.advance(1);
  phone.drag({160, 150}, {160, 450});
  phone.advance(3);
  const BaseChat& sent = *chat().chatView()->chatArray.last();
  ASSERT_FALSE(sent.state() & kChatStateSucc);
  phone.advance(4);
  EXPECT_TRUE(sent.state() & kChatStateSucc);
  EXPECT_FALSE(chat().chatView()->isScrollingAtBottom());
}

TEST_F(Reading, WhatWasSwipedAwayDoesNotCountAgainWithTheNextMessage) {
  enter();
  setOnline(false);
  phone.advance(3);
  for (int i = 0; i < 30; ++i) say("chenmo", QString("错过 %1").arg(i));
  setOnline(true);
  phone.advance(10);
  ASSERT_EQ(unread(), 30);  // the server has only announced the oldest
  swipeAndDelete("陈默");
  say("chenmo", "在吗");
  EXPECT_EQ(unread(), 1);
}

TEST_F(Reading, AfterAHolidayTheListKeepsWhatWaitsForTheUserAndCutsTheRest) {
  service.organisation.grow(5, 200);  // many have the same name
  const auto chatWith = [this](const char* account) {
    return rows().first<SingleChat>(
        {"subquery(partners, $person, $person.personId = %u).@count = 1", idOf(account)});
  };
  enter();
  // Below everything that is to come: one read, one with a draft, and a request.
  for (const char* name : {"chenmo", "suqing"}) say(name, "回见");
  open(chatWith("chenmo"));
  open(chatWith("suqing"));
  phone.type("等我回来");
  goHome();
  service.im.friends().tellOfRequest(idOf("zhangwei"), idOf("xiaran"), "你好");
  phone.advance(1);
  tap("验证消息");
  goHome();
  kill();

  int count = 0;
  for (const auto& person : service.organisation.persons()) {
    if (count == 130 || person.id < 1033) continue;
    BaseChatSendVo message;
    message.type = 1;
    message.recverIds = {idOf("zhangwei")};
    message.context = QString("假期中的消息 %1").arg(++count);
    service.im.chat().sendText(person.id, message);
  }
  enter();
  phone.advance(5);
  tap("联系人");
  tap("消息");
  phone.advance(2);
  EXPECT_EQ(count, 130);
  EXPECT_EQ(RecentChat::totalUnReadNum(rows()), 130);
  EXPECT_FALSE(chatWith("chenmo")->recentChat());
  EXPECT_TRUE(chatWith("suqing")->recentChat());
  EXPECT_EQ(rows().count<RecentChat>({"type = %d", kRecentValidation}), 1);
}
