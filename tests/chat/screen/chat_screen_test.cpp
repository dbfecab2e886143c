// The screen of a conversation: what it shows, and what becomes of what is written in it.
#include "api/accountx.h"
#include "api/router.h"
#include "api/singleton_object.h"
#include "chat/input/input_bar.h"
#include "chat/screen/chat_view_controller.h"
#include "chat/screen/rows/chat_table_view_cell.h"
#include "chat/screen/rows/content_label.h"
#include "chat/screen/rows/sharp_angle_view.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "platform/base/folders.h"
#include "platform/device/desktop.h"
#include "platform/objects/save_context.h"
#include "platform/views/controls/button.h"
#include "platform/views/editing/clipboard.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/image_view.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/conversations/single_chat_detail.h"
#include "store/receiving/session_service.h"
#include "store/receiving/un_recv_message_list.h"
#include "store/records/members/chat_exit_notification.h"
#include "support/screen_driver.h"
#include "ui_kit/navigation/sb_navigation_controller.h"

#include <gtest/gtest.h>

#include <QDir>

namespace {

constexpr qint64 kMe = 1, kOther = 2, kThird = 3;

class ChatScreen : public testing::Test {
 protected:
  ChatScreen() {
    QDir(folders::documents()).removeRecursively();
    const auto account = std::make_shared<Accountx>();
    account->setAccount("linyue@yunshan.com");
    account->setPersonId(kMe);
    Accountx::setCurrentAccount(account);
    EXPECT_TRUE(DbManager::setupDbWithAccount());
    phone.settle();
    save([](SaveContext& save) {
      const auto person = [&](qint64 id, const QString& name) {
        auto* person = save.create<Person>();
        person->setPersonId(id);
        person->setName(name);
        person->setAccount(id == kMe ? "linyue@yunshan.com" : QString::number(id));
        person->setHeadPic(QString::number(id));
        return person;
      };
      person(kMe, "林悦");
      auto* single = save.create<SingleChat>();
      single->setPartners({person(kOther, "陈思远")});
      RecentChat::updateOrCreateWithChat(single, save);
      auto* group = save.create<GroupChat>();
      group->setPartners({single->partners().first(), person(kThird, "苏晴")});
      group->setCreater(group->partners().first());
      group->setChatId(7);
    });
    account->setupPerson();
    root = std::make_shared<ViewController>();
    root->setTitle("消息");
    stack = SBNavigationController::withRoot(root);
    phone.show(stack);
  }
  ~ChatScreen() override {
    stack->popToRootViewControllerAnimated(false);
    screen = nullptr;
    phone.advance(1);
    accountStore().close();
    phone.settle();
    Accountx::setCurrentAccount(nullptr);
  }

  static void save(const ObjectStore::SaveBlock& block) {
    EXPECT_FALSE(accountStore().save(block).isFailure());
  }
  template <class Chat>
  static Chat* chat() {
    return accountStore().main().first<Chat>();
  }
  // Received texts "1", "2" ... each a minute after the other, with these ids.
  static void receive(int first, int last) {
    save([&](SaveContext& save) {
      auto* chat = save.first<SingleChat>();
      for (int i = first; i <= last; ++i) {
        auto* message = save.create<SingleChatDetail>();
        message->setSingleChat(chat);
        message->setSender(chat->partners().first());
        message->setContent(QString::number(i));
        message->setLogTime(700000000 + i * 60);
        message->setRecvSid(i);
        message->setState(kChatStateRecv | kChatStateSucc);
        chat->setRecvSid(i);
      }
    });
  }
  void open(BaseChat* chat) {
    screen = ChatViewController::withBaseChat(chat);
    stack->pushViewController(screen, true);
    phone.advance(1);
  }
  QStringList texts() const {
    QStringList texts;
    for (const BaseChat* message : screen->chatView()->chatArray) texts << message->content();
    return texts;
  }
  static QStringList numbers(int first, int last) {
    QStringList texts;
    for (int i = first; i <= last; ++i) texts << QString::number(i);
    return texts;
  }

  ScreenDriver phone;
  std::shared_ptr<ViewController> root;
  std::shared_ptr<SBNavigationController> stack;
  std::shared_ptr<ChatViewController> screen;
};

}  // namespace

TEST_F(ChatScreen, ShowsTheNewestMessagesAndOlderOnesWhenTheUserScrollsBack) {
  receive(1, 25);
  open(chat<SingleChat>());
  EXPECT_EQ(texts(), numbers(16, 25));
  EXPECT_EQ(screen->title(), "陈思远");
  phone.keepPicture("chat-opened");
  EXPECT_TRUE(phone.shows("25"));
  for (int i = 0; i < 2; ++i) {
    phone.drag({160, 200}, {160, 500});
    phone.advance(2);
  }
  phone.keepPicture("chat-scrolled");
  EXPECT_EQ(texts(), numbers(1, 25));
  EXPECT_FALSE(screen->chatView()->loadingViewShowing());
}

TEST_F(ChatScreen, OlderMessagesThatComeWhileAPanelIsOpenLeaveTheNewestAboveIt) {
  receive(30, 30);
  open(chat<SingleChat>());
  phone.tapView(*screen->inputBar()->emotionButton());
  phone.advance(1);
  receive(1, 29);
  phone.advance(2);
  EXPECT_TRUE(screen->chatView()->isScrollingAtBottom());
  EXPECT_EQ(screen->chatView()->frame().bottom(), screen->inputBar()->frame().top());
}

TEST_F(ChatScreen, AsksTheServerForAnnouncedMessagesOfThePageThatIsWanted) {
  SessionContext::setNetWorkStatus(1);
  receive(1, 30);
  save([](SaveContext& save) {
    save.first<Person>({"personId = %lld", kMe})->setState(3);
    // 14 and 15 were never fetched, nor 3.
    save.removeAll(save.find<SingleChatDetail>({"recvSid in %@", QList<int>{3, 14, 15}}));
    for (int id : {3, 14, 15}) {
      auto* announced = save.create<UnRecvMessageList>();
      announced->setType(1);
      announced->setPersonId(kOther);
      announced->setRecvSid(id);
    }
  });
  open(chat<SingleChat>());
  phone.drag({160, 200}, {160, 500});
  phone.advance(1);
  EXPECT_EQ(texts(), numbers(21, 30)) << "the page waits for what is missing in it";

  receive(14, 15);
  save([](SaveContext& save) {
    save.removeAll(save.find<UnRecvMessageList>({"recvSid in %@", QList<int>{14, 15}}));
  });
  postNotification(kMessageSyncEndNotice, "14");
  phone.advance(1);
  EXPECT_EQ(texts(), numbers(11, 30));
  SessionContext::setNetWorkStatus(0);
}

TEST_F(ChatScreen, PutsNewMessagesAtTheEndInTheirOrderAndCountsThoseOutOfView) {
  receive(1, 12);
  open(chat<SingleChat>());
  receive(13, 500);
  phone.advance(1);
  EXPECT_EQ(texts(), numbers(3, 500));
  EXPECT_TRUE(phone.shows("500"));

  phone.drag({160, 200}, {160, 500});
  phone.advance(2);
  receive(501, 503);
  phone.advance(1);
  phone.keepPicture("chat-below");
  EXPECT_FALSE(phone.shows("503"));
  ASSERT_TRUE(phone.tapText("3"));
  phone.advance(1);
  EXPECT_TRUE(phone.shows("503"));
}

TEST_F(ChatScreen, WhoReadsUpwardsByArrowsStaysThere) {
  receive(1, 40);
  open(chat<SingleChat>());
  for (const int key : {Qt::Key_Backtab, Qt::Key_Backtab}) phone.key(key);
  for (int i = 0; i < 12; ++i) phone.key(Qt::Key_Up);
  phone.advance(1);
  ASSERT_FALSE(phone.shows("40"));
  const QPointF read = screen->chatView()->contentOffset();
  receive(41, 41);
  phone.advance(2);
  EXPECT_EQ(screen->chatView()->contentOffset(), read);
}

TEST_F(ChatScreen, WhatWasMissedMovesNothingThatIsReadBelowIt) {
  receive(1, 12);
  open(chat<SingleChat>());
  for (int i = 0; i < 4; ++i) EXPECT_TRUE(screen->sendText(QString("写在路上的长消息").repeated(12), {}));
  phone.advance(3);
  phone.wheel({160, 200}, {0, 120});
  phone.advance(2);
  ChatView& table = *screen->chatView();
  const BaseChat* read = table.chatArray[table.indexPathsForVisibleRows().back().row];
  const auto place = [&] {
    return table.rectForRow({0, table.indexOf(read)}).top() - table.contentOffset().y();
  };
  const double before = place();
  receive(13, 15);
  phone.advance(1);
  EXPECT_EQ(texts().mid(10, 3), numbers(13, 15));
  EXPECT_NEAR(place(), before, 0.5);
}

TEST_F(ChatScreen, WhatWasMissedComesAboveWhatTheUserHasJustWrittenAndLeavesThatInView) {
  const QString written = "我回来了";
  const auto bottom = [&] {
    const View* text = phone.viewShowing(written);
    return text ? text->convert(QPointF(0, text->height()), nullptr).y() : 0;
  };
  receive(1, 1);
  open(chat<SingleChat>());
  EXPECT_TRUE(screen->sendText(written, {}));
  phone.advance(3);
  const ChatView& table = *screen->chatView();
  receive(2, 3);  // everything still has room
  phone.advance(1);
  EXPECT_EQ(table.contentOffset(), QPointF());
  EXPECT_TRUE(phone.shows("1") && phone.shows(written));

  receive(4, 14);
  phone.advance(2);
  const double before = bottom();
  EXPECT_GT(before, 0);
  receive(15, 54);
  for (int frame = 0; frame < 40; ++frame) {
    phone.advance(0.05);
    ASSERT_NEAR(bottom(), before, 0.5) << frame;
  }
  EXPECT_EQ(texts(), numbers(1, 54) << written);
}

TEST_F(ChatScreen, LeadsToTheFirstUnreadMessage) {
  receive(1, 60);
  save([](SaveContext& save) { save.first<SingleChat>()->setUnReadNum(35); });
  open(chat<SingleChat>());
  phone.keepPicture("chat-unread");
  EXPECT_EQ(chat<SingleChat>()->unReadNum(), 0);
  ASSERT_TRUE(phone.tapText("35条新消息"));
  phone.advance(2);
  phone.keepPicture("chat-first-unread");
  EXPECT_TRUE(phone.shows("26"));
  EXPECT_FALSE(phone.shows("25"));
  EXPECT_FALSE(phone.shows("条新消息"));
  receive(61, 61);
  phone.advance(2);
  EXPECT_FALSE(screen->chatView()->isScrollingAtBottom()) << "whoever has gone there reads there";
  for (int i = 0; i < 12; ++i) phone.key(Qt::Key_PageDown);
  receive(62, 62);
  phone.advance(2);
  EXPECT_TRUE(screen->chatView()->isScrollingAtBottom());
  phone.key(Qt::Key_PageUp);
  phone.advance(1);
  receive(63, 63);
  phone.advance(2);
  EXPECT_FALSE(screen->chatView()->isScrollingAtBottom());
}

TEST_F(ChatScreen, LeadsToTheFirstUnreadMessageThoughOthersComeLateWhileTheMarkIsPressed) {
  receive(1, 55);
  receive(58, 60);
  save([](SaveContext& save) { save.first<SingleChat>()->setUnReadNum(30); });
  open(chat<SingleChat>());
  ASSERT_TRUE(phone.shows("30条新消息"));
  phone.press(ScreenDriver::middleOf(*phone.viewShowing("30条新消息")));
  receive(56, 57);
  EXPECT_TRUE(phone.shows("32条新消息"));
  phone.release();
  phone.advance(2);
  EXPECT_TRUE(phone.shows("29"));
  EXPECT_FALSE(phone.shows("28"));
}

TEST_F(ChatScreen, TellsOfUnreadMessagesAboveOnlyAtOpening) {
  receive(1, 10);
  save([](SaveContext& save) { save.first<SingleChat>()->setUnReadNum(2); });
  open(chat<SingleChat>());
  EXPECT_FALSE(screen->chatView()->loadingViewShowing()) << "a page that happens to be all";
  receive(11, 20);
  phone.advance(2);
  stack->pushViewController(std::make_shared<ViewController>(), true);
  phone.advance(1);
  stack->popViewControllerAnimated(true);
  phone.advance(1);
  EXPECT_FALSE(phone.shows("条新消息"));
}

TEST_F(ChatScreen, TellsOfUnreadMessagesAboveUntilTheUserHasComeToThem) {
  receive(1, 60);
  save([](SaveContext& save) { save.first<SingleChat>()->setUnReadNum(35); });
  open(chat<SingleChat>());
  const auto comeBack = [this] {
    stack->pushViewController(std::make_shared<ViewController>(), true);
    phone.advance(1);
    stack->popViewControllerAnimated(true);
    phone.advance(1);
  };
  EXPECT_TRUE(screen->sendText("好的", {}));
  phone.advance(1);
  EXPECT_FALSE(phone.shows("条新消息")) << "whoever writes reads below";
  comeBack();
  ASSERT_TRUE(phone.tapText("35条新消息"));
  phone.advance(2);
  EXPECT_TRUE(phone.shows("26"));
  for (int i = 0; i < 12; ++i) phone.key(Qt::Key_PageDown);
  comeBack();
  EXPECT_FALSE(phone.shows("条新消息"));
}

// The table loads its new rows with the next frame.
TEST_F(ChatScreen, TellsWhatPushesTheFirstUnreadMessageOutOfViewWithinTheSameFrame) {
  receive(1, 10);
  open(chat<SingleChat>());
  phone.advance(1);
  postNotification(kApplicationDidBecomeActiveNotification);  // it looks around half a second later
  phone.clock.advance(0.499);
  receive(11, 30);
  save([](SaveContext& save) { save.first<SingleChat>()->setUnReadNum(20); });
  phone.clock.advance(0.002);
  EXPECT_TRUE(phone.shows("20条新消息"));
}

TEST_F(ChatScreen, WhatTheUserWritesOnAnotherDeviceEndsNoWayToUnreadMessages) {
  const auto writeElsewhere = [](int minute) {
    save([=](SaveContext& save) {
      auto* chat = save.first<SingleChat>();
      auto* message = save.create<SingleChatDetail>();
      message->setSingleChat(chat);
      message->setSender(save.first<Person>({"personId = %lld", kMe}));
      message->setContent("好的");
      message->setLogTime(700000000 + minute * 60);
      message->setRecvSid(minute);
      chat->setRecvSid(minute);
      message->setState(kChatStateRecv | kChatStateSucc);
    });
  };
  receive(1, 60);
  save([](SaveContext& save) { save.first<SingleChat>()->setUnReadNum(35); });
  open(chat<SingleChat>());
  writeElsewhere(61);
  phone.advance(1);
  ASSERT_TRUE(phone.tapText("35条新消息"));
  writeElsewhere(62);
  phone.advance(2);
  ASSERT_TRUE(phone.shows("26"));
  EXPECT_FALSE(phone.shows("25"));

  receive(63, 65);
  phone.advance(1);
  writeElsewhere(66);
  phone.advance(1);
  EXPECT_TRUE(phone.texts().contains("3")) << "so many have come below";
}

TEST_F(ChatScreen, KeepsTheNewestMessageInViewWhenItsTimeIsCorrected) {
  receive(1, 20);
  open(chat<SingleChat>());
  EXPECT_TRUE(screen->sendText("一", {}));
  EXPECT_TRUE(screen->sendText("二", {}));
  phone.advance(1);
  save([](SaveContext& save) {  // the server has had it all the time, and says since when
    auto* message = save.first<SingleChatDetail>({"content = %@", "二"});
    message->setLogTime(message->logTime() + 60);
    message->setState(kChatStateSend | kChatStateSucc);
  });
  phone.advance(1);
  ChatView& table = *screen->chatView();
  EXPECT_NEAR(table.contentOffset().y() + table.height(), table.contentHigh(), 0.01);
}

TEST_F(ChatScreen, OpensAtAMessageThatWasFound) {
  receive(1, 300);
  open(accountStore().main().first<SingleChatDetail>({"recvSid = %d", 120}));
  phone.advance(2);
  EXPECT_TRUE(phone.shows("120"));
  EXPECT_EQ(screen->openConversation(), chat<SingleChat>());
}

TEST_F(ChatScreen, KeepsWhatIsSentOfflineAndSendsItOnceMore) {
  receive(1, 2);
  open(chat<SingleChat>());
  EXPECT_TRUE(screen->sendText("在吗", {}));
  phone.advance(1);
  ASSERT_EQ(texts(), QStringList({"1", "2", "在吗"}));
  BaseChat* failed = screen->chatView()->chatArray.last();
  EXPECT_EQ(failed->state(), kChatStateSend | kChatStateFail);
  EXPECT_EQ(chat<SingleChat>()->content(), "在吗");
  phone.keepPicture("chat-failed");

  receive(3, 3);
  phone.advance(60);
  const auto cells = screen->chatView()->visibleCells();
  const auto cell = std::ranges::find_if(cells, [&](const auto& cell) {
    const auto* message = dynamic_cast<ChatTableViewCell*>(cell.get());
    return message && message->chatRecord() == failed;
  });
  ASSERT_NE(cell, cells.end());
  static_cast<ChatTableViewCell&>(**cell).resend();
  phone.advance(1);
  EXPECT_EQ(texts(), QStringList({"1", "2", "3", "在吗"}));
  EXPECT_EQ(accountStore().main().count<SingleChatDetail>({"content = %@", "在吗"}), 1);
}

TEST_F(ChatScreen, WhatFailsStandsAtTheEndAlsoWhereTheComputersClockIsBehind) {
  receive(1, 12);
  const double newest = 700000000 + 12 * 60;
  phone.clock.setSince1970(newest + kSecondsFrom1970To2001 - 8 * 3600);
  open(chat<SingleChat>());
  for (const char* text : {"在吗", "请回电话", "急"}) EXPECT_TRUE(screen->sendText(text, {}));
  EXPECT_GE(chat<SingleChat>()->recentChat()->lastUpdateTime(), newest);
  receive(13, 13);
  stack->popToRootViewControllerAnimated(false);
  open(chat<SingleChat>());
  EXPECT_EQ(texts().last(5), QStringList({"12", "在吗", "请回电话", "急", "13"}));
}

TEST_F(ChatScreen, TellsWhoIsMeantAlsoWhenAMessageIsSentAgain) {
  open(chat<GroupChat>());
  EXPECT_TRUE(screen->sendText("请 看", "1,3"));
  phone.advance(1);
  const BaseChat* failed = screen->chatView()->chatArray.first();
  ASSERT_TRUE(failed->state() & kChatStateFail);
  screen->chatView()->cellOf(failed)->resend();
  phone.advance(1);
  ASSERT_EQ(texts(), QStringList("请 看"));
  const BaseChat* again = screen->chatView()->chatArray.first();
  EXPECT_EQ(again->atInfos(), "1,3");
  phone.rightClick(ScreenDriver::middleOf(*screen->chatView()->cellOf(again)->baseView()));
  phone.advance(0.5);
  phone.tapText("复制");
  EXPECT_EQ(clipboard::text(), "请@苏晴 看");
  screen->sendCopyOf(*again);
  EXPECT_EQ(texts().last(), "请@苏晴 看") << "forwarded, it still names her";
}

TEST_F(ChatScreen, CopiesMessagesAndDeletesThoseThatFailed) {
  receive(1, 2);
  open(chat<SingleChat>());
  EXPECT_TRUE(screen->sendText("在吗", {}));
  phone.advance(1);
  const auto press = [this](const QString& text, const QString& command) {
    phone.rightClick(ScreenDriver::middleOf(*phone.viewShowing(text)));
    phone.advance(0.5);
    phone.keepPicture("chat-menu");
    EXPECT_EQ(phone.shows("删除"), text == "在吗") << "what has been sent is sent";
    phone.tapText(command);
    phone.advance(1);
  };
  press("2", "复制");
  EXPECT_EQ(clipboard::text(), "2");
  EXPECT_TRUE(screen->inputBar()->inputTextView()->textView()->isFirstResponder()) << "one writes on";
  phone.rightClick(ScreenDriver::middleOf(*phone.viewShowing("2")));
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_FALSE(phone.shows("复制"));
  ASSERT_EQ(stack->topViewController(), screen);
  press("在吗", "删除");
  EXPECT_EQ(texts(), numbers(1, 2));
  EXPECT_FALSE(phone.shows("在吗"));
  EXPECT_EQ(chat<SingleChat>()->content(), "2") << "the list shows the message before";
  EXPECT_EQ(chat<SingleChat>()->recentChat()->lastUpdateTime(), 700000120);
}

TEST_F(ChatScreen, KeysCopyAMessageHoweverTallItIsAndHoweverQuickTheyAre) {
  const QString table = QString("订单\n").repeated(300);
  receive(1, 1);
  save([&](SaveContext& save) { save.first<SingleChatDetail>()->setContent(table); });
  open(chat<SingleChat>());
  phone.key(Qt::Key_Backtab);
  phone.key(Qt::Key_Up);
  phone.key(Qt::Key_Menu);
  phone.key(Qt::Key_Return);
  EXPECT_EQ(clipboard::text(), table);
  phone.advance(1);
  EXPECT_EQ(stack->topViewController(), screen);
}

TEST_F(ChatScreen, StandsStillUnderAnOpenMenuAndThenGoesOnToTheNewest) {
  receive(1, 20);
  open(chat<SingleChat>());
  const BaseChat* const message = screen->chatView()->chatArray.last();
  const auto place = [&] { return ScreenDriver::middleOf(*screen->chatView()->cellOf(message)->baseView()); };
  const QPointF before = place();
  phone.rightClick(before);
  receive(21, 22);
  phone.advance(1);
  ASSERT_TRUE(phone.shows("复制"));
  EXPECT_EQ(place(), before);
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_LT(place().y(), before.y());
  EXPECT_TRUE(screen->chatView()->isScrollingAtBottom());

  // A picture of his own has been made ready meanwhile, or he has clicked a notice.
  phone.rightClick(place());
  ASSERT_TRUE(phone.shows("复制"));
  EXPECT_TRUE(screen->sendText("甲", {}));
  phone.advance(1);
  EXPECT_TRUE(screen->chatView()->isScrollingAtBottom());
  EXPECT_FALSE(phone.shows("复制")) << "it would copy another message than it points at";
}

TEST_F(ChatScreen, TheTimeAboveADeletedMessageStandsAboveTheNext) {
  open(chat<SingleChat>());
  EXPECT_TRUE(screen->sendText("甲", {}));
  EXPECT_TRUE(screen->sendText("乙", {}));
  phone.advance(1);
  phone.rightClick(ScreenDriver::middleOf(*phone.viewShowing("甲")));
  phone.advance(0.5);
  phone.tapText("删除");
  phone.advance(1);
  const auto place = [this] {
    const View* text = phone.viewShowing("乙");
    return text ? ScreenDriver::middleOf(*text) : QPointF();
  };
  const QPointF shown = place();
  screen->chatView()->reloadDataAndCache();
  phone.advance(0.1);
  EXPECT_EQ(shown, place());
}

TEST_F(ChatScreen, DeletingTheOnlyMessageTakesTheConversationFromTheList) {
  open(chat<SingleChat>());
  EXPECT_TRUE(screen->sendText("在吗", {}));
  phone.advance(1);
  phone.rightClick(ScreenDriver::middleOf(*phone.viewShowing("在吗")));
  phone.advance(0.5);
  phone.tapText("删除");
  phone.advance(1);
  EXPECT_TRUE(texts().isEmpty());
  EXPECT_FALSE(chat<SingleChat>()->recentChat());
}

TEST_F(ChatScreen, AsksWhatToDoWithALink) {
  QStringList opened;
  desktop::setUrlOpener([&](const QString& url) {
    opened << url;
    return true;
  });
  open(chat<SingleChat>());
  const auto choose = [this](const QString& link, const QString& button) {
    phone.tapText(link);
    phone.advance(1);
    phone.keepPicture("chat-link");
    phone.tapText(button);
    phone.advance(1);
  };
  for (const char* text : {"www.yunshan.com", "linyue@yunshan.com", "13800138000"}) {
    screen->sendText(text, {});
    phone.advance(1);
  }
  phone.tapView(*screen->inputBar()->emotionButton());  // a tap elsewhere would only close the panel
  phone.advance(1);
  router::openWebPage.openedBy([&](const QString& address) { opened << address; });
  choose("www.yunshan.com", "直接访问");
  router::openWebPage.with({});
  choose("www.yunshan.com", "复制");
  EXPECT_EQ(clipboard::text(), "www.yunshan.com");
  choose("linyue@yunshan.com", "复制");
  EXPECT_EQ(clipboard::text(), "linyue@yunshan.com");
  choose("13800138000", "呼叫");
  EXPECT_EQ(opened, QStringList({"http://www.yunshan.com", "tel://13800138000"}));
  desktop::setUrlOpener([](const QString&) { return false; });
  choose("13800138000", "呼叫");
  EXPECT_TRUE(phone.shows("没有可以拨打电话的程序"));
  phone.advance(2);  // until the notice has gone
  desktop::setUrlOpener({});
}

TEST_F(ChatScreen, TellsWhyAMessageIsNotSent) {
  const auto setState = [](qint64 personId, int state) {
    save([=](SaveContext& save) {
      save.first<Person>({"personId = %lld", personId})->setPersonState(state);
    });
  };
  open(chat<SingleChat>());
  setState(kOther, kStateNoChat);
  EXPECT_FALSE(screen->sendText("早", {}));
  EXPECT_EQ(texts(), QStringList({"您被禁止发送消息给陈思远,如有疑问，请联系管理员！"}));
  setState(kOther, kStateDeleted);
  EXPECT_FALSE(screen->sendText("早", {}));
  phone.advance(1);
  EXPECT_TRUE(phone.shows("该联系人已不存在"));
  phone.key(Qt::Key_Return);
  phone.advance(1);

  setState(kOther, kStateNoChat);
  stack->popToRootViewControllerAnimated(false);
  phone.advance(1);
  open(chat<GroupChat>());
  EXPECT_EQ(screen->title(), "多人会话(3人)");
  EXPECT_TRUE(screen->sendText("早", {})) << "the others get it";
  ASSERT_EQ(texts().size(), 2);
  EXPECT_EQ(texts().first(), "早");
  screen->sendLocationData({30, 120, 15, "西湖"});
  EXPECT_EQ(texts().size(), 3) << "a place goes to all or to none";
  setState(kOther, kStateNoChat | kStateDeleted);
  EXPECT_TRUE(screen->sendText("早", {})) << "who has left the company doesn't count";
  setState(kMe, kStateNoChat);
  EXPECT_FALSE(screen->sendText("早", {}));
  EXPECT_TRUE(texts().last().startsWith("您的发送消息功能被禁用"));

  setState(kMe, 0);
  save([](SaveContext& save) {
    auto* group = save.create<PublicGroupChat>();
    group->setChatState(1);
    group->setPartners(save.find<Person>());
  });
  open(chat<PublicGroupChat>());
  EXPECT_TRUE(screen->sendText("早", {}));
  EXPECT_EQ(texts(), QStringList("早")) << "who reads in a group is the server's matter";
}

TEST_F(ChatScreen, TellsOfAMentionThatIsOutOfView) {
  const auto say = [](int first, int last, int mention) {
    save([=](SaveContext& save) {
      for (int i = first; i <= last; ++i) {
        auto* message = save.create<GroupChatDetail>();
        message->setGroupChat(save.first<GroupChat>());
        message->setSender(save.first<Person>({"personId = %lld", kThird}));
        message->setContent(i == mention ? "看这里[/:WEIXIAO]" : QString::number(i));
        message->setLogTime(700000000 + i * 60);
        message->setRecvSid(i);
        message->setState(kChatStateRecv | kChatStateSucc);
        if (i == mention) message->setStyle(kAtMeFlag);
      }
    });
  };
  say(1, 40, 8);
  open(chat<GroupChat>());
  phone.advance(1);
  phone.keepPicture("chat-mention");
  ASSERT_TRUE(phone.tapText("[有人@我]苏晴：看这里[表情]"));
  phone.advance(2);
  const auto expectRead = [&] {
    EXPECT_TRUE(phone.shows("看这里"));
    EXPECT_FALSE(phone.shows("[有人@我]"));
    EXPECT_EQ(accountStore().main().count<GroupChatDetail>({"style CONTAINS %@", kAtMeFlag}), 0);
  };
  expectRead();

  // Who finds it by himself needs no way to it any more.
  screen->back(false);
  save([](SaveContext& save) {
    save.first<GroupChatDetail>({"content BEGINSWITH %@", "看这里"})->setStyle(kAtMeFlag);
  });
  open(chat<GroupChat>());
  phone.advance(1);
  ASSERT_TRUE(phone.shows("[有人@我]"));
  for (int i = 0; i < 12 && !phone.viewShowing("7"); ++i) {
    phone.key(Qt::Key_PageUp);
    phone.advance(1);
  }
  expectRead();
}

TEST_F(ChatScreen, AChatThatTheUserHasLeftElsewhereGoesFromUnderTheOneInView) {
  open(chat<GroupChat>());
  const auto left = screen;
  open(chat<SingleChat>());
  const auto exit = std::make_shared<ChatExitNotification>();
  const auto hear = [&](quint32 person, quint32 chatId) {
    exit->mId = person;
    exit->mChatId = chatId;
    SessionContext::contextWithIdentifier(kWServerContext).notifyDidRecvDataHandle(exit, 23);
    phone.advance(1);
  };
  hear(kOther, 7);
  hear(kMe, 8);
  EXPECT_EQ(stack->viewControllers(), NavigationController::Controllers({root, left, screen}));
  hear(kMe, 7);
  EXPECT_EQ(stack->viewControllers(), NavigationController::Controllers({root, screen}));
  phone.tapText("消息");
  phone.advance(1);
  EXPECT_EQ(stack->topViewController(), root);
}

TEST_F(ChatScreen, GoesBackToWhereTheFirstChatWasOpenedFrom) {
  open(chat<SingleChat>());
  open(chat<GroupChat>());
  EXPECT_TRUE(phone.viewShowing("消息")) << "the button names where it leads";
  stack->popViewControllerAnimated(true);
  phone.advance(1);
  EXPECT_EQ(stack->topViewController(), root);
}

TEST_F(ChatScreen, LeadsAsFarAsItCanToUnreadMessagesThatOnlyTheServerHas) {
  for (const int stored : {2, 20}) {
    SCOPED_TRACE(stored);
    save([](SaveContext& save) { save.removeAll(save.find<SingleChatDetail>()); });
    receive(11, 10 + stored);
    save([&](SaveContext& save) {
      save.first<SingleChat>()->setUnReadNum(stored);
      for (int id = 1; id <= 10; ++id) {
        auto* announced = save.create<UnRecvMessageList>();
        announced->setType(1);
        announced->setPersonId(kOther);
        announced->setRecvSid(id);
      }
    });
    open(chat<SingleChat>());
    ASSERT_TRUE(phone.tapText(QString("%1条新消息").arg(stored + 10)));
    phone.advance(2);
    EXPECT_TRUE(phone.viewShowing("11"));
    screen->back(false);
  }
}

TEST_F(ChatScreen, AMessageDescribesItselfByItsStateAndKeepsItsWordsOutOfTheLog) {
  receive(987654, 987654);
  const QString description = chat<SingleChatDetail>()->description();
  EXPECT_TRUE(description.endsWith("\nstate = kChatStateSucc | kChatStateRecv;")) << qPrintable(description);
  EXPECT_FALSE(description.contains("987654"));
}

TEST_F(ChatScreen, AnnouncedMessagesAreMarkedAsReadInTheirOwnConversationOnly) {
  save([](SaveContext& save) {
    for (const qint64 person : {kOther, kOther, kThird}) {
      auto* announced = save.create<UnRecvMessageList>();
      announced->setType(1);
      announced->setPersonId(person);
      announced->setRecvSid(5);
    }
  });
  UnRecvMessageList::clearUnReadNumWithChat(chat<SingleChat>(), 6);
  phone.advance(0.1);
  const auto unread = accountStore().main().find<UnRecvMessageList>("read = NO");
  ASSERT_EQ(unread.size(), 1);
  EXPECT_EQ(unread.first()->personId(), kThird);
}

TEST_F(ChatScreen, TakesTheUnreadMarkOffWithTheHistory) {
  receive(1, 40);
  save([](SaveContext& save) { save.first<SingleChat>()->setUnReadNum(100); });
  open(chat<SingleChat>());
  ASSERT_TRUE(phone.shows("99+条新消息"));
  save([](SaveContext& save) { save.removeAll(save.find<SingleChatDetail>()); });
  screen->cleanRecord();
  EXPECT_FALSE(phone.shows("条新消息"));
}

TEST_F(ChatScreen, PagesStandAsAWholeReloadWouldPutThemAlsoWhereManyHaveOneTime) {
  receive(1, 70);
  save([](SaveContext& save) {
    for (auto* message : save.find<SingleChatDetail>("recvSid > 20 and recvSid < 56")) {
      message->setLogTime(700000000 + 21 * 60);
    }
  });
  open(chat<SingleChat>());
  for (int i = 0; i < 30; ++i) phone.key(Qt::Key_PageUp);
  ChatView& table = *screen->chatView();
  ASSERT_EQ(table.chatArray.size(), 70);
  QList<QRectF> paged;
  for (int row = 0; row < 70; ++row) paged << table.rectForRow({0, row});
  table.reloadData();
  for (int row = 0; row < 70; ++row) EXPECT_EQ(table.rectForRow({0, row}), paged[row]) << row;
}

TEST_F(ChatScreen, FollowsNamesAndMembersWithItsTitle) {
  open(chat<SingleChat>());
  save([](SaveContext& save) { save.first<Person>({"personId = %lld", kOther})->setName("陈思"); });
  EXPECT_EQ(screen->title(), "陈思");
  open(chat<GroupChat>());
  save([](SaveContext& save) {
    auto* group = save.first<GroupChat>();
    group->removePartners(group->partners().last());
  });
  EXPECT_EQ(screen->title(), "多人会话(2人)");
}

TEST_F(ChatScreen, AsksWhoIsMeantOnlyForATypedAtSignAndTakesKeysThere) {
  open(chat<GroupChat>());
  phone.type("@");
  phone.advance(1);
  phone.type("苏");
  phone.advance(0.5);
  EXPECT_EQ(phone.texts().count("苏晴"), 2) << "a hit, over the list";
  EXPECT_EQ(phone.texts().count("陈思远"), 1);
  const auto goBack = [this] {
    phone.key(Qt::Key_Escape);  // ends the search
    phone.advance(0.5);
    phone.key(Qt::Key_Escape);
    phone.advance(1);
    ASSERT_FALSE(phone.shows("选择成员"));
  };
  phone.key(Qt::Key_Backspace);
  goBack();
  phone.key(Qt::Key_Backspace);
  phone.key(Qt::Key_Z, Qt::ControlModifier);
  phone.advance(1);
  EXPECT_FALSE(phone.shows("选择成员"));
  EXPECT_EQ(screen->inputBar()->realContent(), "@");

  screen->inputBar()->clearInputBar();
  phone.type("hr");
  phone.type("@");
  phone.advance(1);
  phone.type("yunshan.example");
  goBack();
  EXPECT_EQ(screen->inputBar()->realContent(), "hr@yunshan.example");
}

TEST_F(ChatScreen, ShowsTheLastWordOfEveryBubble) {
  const QString prose =
      "Hello https://example.com and 13812345678, a long line to wrap the bubble nicely if any of "
      "www.vat.org/Ty, "
      "Tel.13900001111 says off you go, Jeffrey. ";
  receive(1, 120);
  save([&](SaveContext& save) {
    for (auto* message : save.find<SingleChatDetail>()) {
      message->setContent(prose.mid(message->recvSid() % 3 * 6).left(20 + message->recvSid()) + ' ');
    }
  });
  open(chat<SingleChat>());
  for (int i = 0; i < 70; ++i) phone.key(Qt::Key_PageUp);  // the driver looks at each label
  EXPECT_EQ(texts().size(), 120);
}

TEST_F(ChatScreen, OnlySendingWhatWasTypedClearsTheDraft) {
  open(chat<SingleChat>());
  phone.type("half a thought");
  // A screen above sends something, as the folder and the doodle board do.
  stack->pushViewController(std::make_shared<ViewController>(), true);
  phone.advance(1);
  screen->sendLocationData({30, 120, 15, "西湖"});
  stack->popViewControllerAnimated(true);
  phone.advance(1);
  EXPECT_EQ(screen->inputBar()->realContent(), "half a thought");

  screen->back(false);
  phone.advance(1);
  ChatViewController::withBaseChat(chat<SingleChat>())->sendText("forwarded", {});
  open(chat<SingleChat>());
  EXPECT_EQ(screen->inputBar()->realContent(), "half a thought");
  phone.key(Qt::Key_Return);
  EXPECT_EQ(texts().last(), "half a thought");
  EXPECT_TRUE(chat<SingleChat>()->inputContent().isEmpty());
}

TEST_F(ChatScreen, ASwipeUncoversTheScreenThatItLeadsTo) {
  open(chat<GroupChat>());
  open(chat<SingleChat>());
  const QImage below = stack->screenShotsList().front();
  for (int i = 0; i < 2; ++i) stack->pushViewController(std::make_shared<ViewController>(), false);
  stack->popToViewController(screen, false);
  EXPECT_EQ(stack->screenShotsList().back(), below);
}

TEST_F(ChatScreen, RowsFollowTheNamesOfTheirSendersAndTheDate) {
  save([](SaveContext& save) {
    auto* message = save.create<GroupChatDetail>();
    message->setGroupChat(save.first<GroupChat>());
    message->setSender(save.first<Person>({"personId = %lld", kThird}));
    message->setContent("早");
    message->setLogTime(Clock::shared().since1970() - kSecondsFrom1970To2001);
  });
  open(chat<GroupChat>());
  save([](SaveContext& save) { save.first<Person>({"personId = %lld", kThird})->setName("欧阳苏晴"); });
  screen->reloadPerson(kThird);
  phone.settle();
  EXPECT_TRUE(phone.shows("欧阳苏晴"));
  phone.longPress(ScreenDriver::middleOf(
      *screen->chatView()->cellOf(screen->chatView()->chatArray.first())->avatarView()));
  EXPECT_EQ(screen->inputBar()->atInfos(), QStringList("0,3")) << "a long press on the portrait means her";

  ASSERT_TRUE(phone.shows("今天"));
  save([](SaveContext& save) {
    auto* message = save.first<GroupChatDetail>();
    message->setLogTime(message->logTime() - 86400);
  });
  postNotification(kApplicationSignificantTimeChangeNotification);
  phone.settle();
  EXPECT_FALSE(phone.shows("今天"));
}

TEST_F(ChatScreen, AutomaticRepliesAreSilencedWithOneTap) {
  open(chat<SingleChat>());
  save([](SaveContext& save) {
    for (int i = 1; i <= 2; ++i) {
      auto* reply = save.create<SingleChatDetail>();
      reply->setSingleChat(save.first<SingleChat>());
      reply->setSender(reply->singleChat()->partners().first());
      reply->setContent("出差中，下周回复");
      reply->setLogTime(700000000 + i);
      reply->setIsAutoReplay(true);
    }
  });
  phone.advance(1);
  phone.tapText("不再提醒");
  phone.advance(1);
  EXPECT_TRUE(SingletonObject::getNoNoticeButtonSet().contains(kOther));
  for (const BaseChat* reply : screen->chatView()->chatArray) {
    const SharpAngleView& bubble = *screen->chatView()->cellOf(reply)->baseView();
    EXPECT_TRUE(bubble.hasNoticeButton());
    EXPECT_FALSE(bubble.buttonCanPress());
  }
  SingletonObject::getNoNoticeButtonSet().clear();
}

TEST(ContentLabel, IsAsHighAsItsTextUpToALimit) {
  ContentLabel::List labels;
  const auto title = ContentLabel::titleLabelWithTitle("使用帮助", labels);
  const auto text = ContentLabel::contentLabelWithTitle(QString(30, u'文'), labels);
  const auto endless = ContentLabel::contentLabelWithTitle(QString(3000, u'文'), labels);
  EXPECT_EQ(labels, ContentLabel::List({title, text, endless}));
  EXPECT_TRUE(title->isTitle && !text->isTitle);
  EXPECT_NEAR(title->height(), 19.2, 1);
  EXPECT_NEAR(text->height(), 2 * 16.8, 1);
  EXPECT_EQ(endless->frame(), QRectF(0, 0, 290, 999));
}
