// What has been written in a chat and not sent.
#include "app/history/history_test.h"
#include "chat/input/input_bar.h"
#include "chat/screen/chat_view_controller.h"
#include "chat/screen/history_clearing.h"
#include "platform/views/controls/button.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/recent_chat.h"
#include "support/full_disk.h"

namespace {

class Drafts : public HistoryTest {
 protected:
  ChatViewController& chat() { return *top<ChatViewController>(); }
  InputBar& bar() { return *chat().inputBar(); }
  QString written() { return bar().inputTextView()->textView()->text(); }
  void open(const QString& name) {
    router::openChatWithPerson(named(name));
    phone.advance(1);
  }
  // The program ends without a word to its screens.
  void kill() {
    accountStore().close();
    main()->dismissSelfAnimated(false);
    phone.advance(1);
  }
};

TEST_F(Drafts, OutliveTheProgramWhateverEndsItButNotTheirMessage) {
  enter();
  open("陈默");
  phone.type("写了很久");
  phone.advance(1.1);
  kill();
  enter();
  open("陈默");
  EXPECT_EQ(written(), "写了很久");

  phone.type("的话");
  phone.key(Qt::Key_Return);
  kill();
  enter();
  phone.advance(5);
  open("陈默");
  EXPECT_EQ(written(), "");
}

TEST_F(Drafts, StayWhenTheyCannotBeSavedAndAreSavedOnceTheyCan) {
  enter();
  open("陈默");
  phone.type("旧");
  phone.advance(2);
  {
    const FullDisk full;
    phone.type("新");
    router::openPersonCard(named("苏晴"));
    phone.advance(1);
  }
  back();
  EXPECT_EQ(written(), "旧新");
  {
    const FullDisk full;
    phone.type("的");
    goHome();
    phone.advance(5);
    open("陈默");
    EXPECT_EQ(written(), "旧新的");
    goHome();
  }
  phone.advance(5);
  kill();
  enter();
  open("陈默");
  EXPECT_EQ(written(), "旧新的");
}

TEST_F(Drafts, StayWhenTheEmoticonButtonIsSlowlyDoubleClicked) {
  enter();
  open("陈默");
  phone.type("写了一半");
  const QPointF place = ScreenDriver::middleOf(*bar().emotionButton());
  phone.tap(place);
  phone.advance(0.45);
  phone.press(place);
  phone.release();
  phone.advance(1);
  EXPECT_EQ(written(), "写了一半");
  phone.tap(place);  // where the panel's key stands now
  phone.advance(1);
  EXPECT_EQ(written(), "");
}

TEST_F(Drafts, OfANewChatOfSeveralPersonsIsFoundInTheList) {
  enter();
  router::openChatWithPersons({named("陈默"), named("苏晴")});
  phone.advance(1);
  phone.type("一段写了很久的长文字");
  open("马龙");
  goHome();
  const auto* group = rows().first<GroupChat>();
  ASSERT_TRUE(group && group->recentChat());
  phone.keepPicture("draft-of-a-new-chat");
  tap("张伟(3人)");
  EXPECT_EQ(written(), "一段写了很久的长文字");

  // Nor does it go with the history.
  clearHistory(*chat().singleOrGroupChat(), 0, {});
  phone.advance(1);
  ASSERT_FALSE(group->recentChat());
  goHome();
  tap("张伟(3人)");
  EXPECT_EQ(written(), "一段写了很久的长文字");
}

TEST_F(Drafts, LoseAnEmoticonAsAWholeWhileItsPanelIsOpen) {
  enter();
  open("陈默");
  phone.type("好");
  phone.tapView(*bar().emotionButton());
  phone.advance(1);
  phone.tap({27, 376});
  ASSERT_EQ(written(), "好[/:WEIXIAO]");
  phone.type("吗");
  phone.key(Qt::Key_Left);
  phone.key(Qt::Key_Backspace);
  EXPECT_EQ(written(), "好吗");
  phone.key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_EQ(written(), "好[/:WEIXIAO]吗");
  phone.key(Qt::Key_Left);
  phone.key(Qt::Key_Backspace);
  EXPECT_EQ(written(), "好[/:WEIXIA]吗") << "within its name it goes by letters";
}

TEST_F(Drafts, TheNewestMessageStandsAboveTheBarHoweverTallItIs) {
  enter();
  for (int i = 0; i < 15; ++i) say("chenmo", QString("消息 %1").arg(i));
  open("陈默");
  const auto hidden = [this] {
    const ChatView& table = *chat().chatView();
    return table.contentSize().height() - table.contentOffset().y() - table.height();
  };
  const double before = hidden();
  for (int round = 0; round < 2; ++round) {
    for (const bool isWriting : {true, false}) {
      for (int i = 0; i < 3; ++i) {
        if (isWriting) {
          phone.key(Qt::Key_Return, Qt::ShiftModifier);
        } else {
          phone.key(Qt::Key_Backspace);
        }
      }
      phone.advance(0.5);
      EXPECT_DOUBLE_EQ(hidden(), before) << round << isWriting;
    }
  }
}

TEST_F(Drafts, LeaveTheNewestMessageInViewWhenTheyGrowWhileItComesThere) {
  enter();
  open("何静");
  ChatView& table = *chat().chatView();
  ASSERT_TRUE(table.chatArray.isEmpty());
  while (table.contentHigh() <= table.height()) say("hejing", "收到");  // the last one has a short way
  phone.type(QString("我也去。").repeated(8));
  phone.advance(1);
  EXPECT_NEAR(table.contentHigh() - table.contentOffset().y() - table.height(), 0, 1);
}

TEST_F(Drafts, LeaveTheNewestMessageInViewWhenTheyShrinkWhileItComesThere) {
  enter();
  for (int i = 0; i < 15; ++i) say("chenmo", QString("消息 %1").arg(i));
  open("陈默");
  const ChatView& table = *chat().chatView();
  for (int i = 0; i < 12; ++i) {
    const double moment = 0.2 + i * 0.05;
    sendFrom("chenmo", "收到");
    phone.type(QString("我也去。").repeated(8));
    phone.advance(moment);
    phone.key(Qt::Key_A, Qt::ControlModifier);
    phone.key(Qt::Key_Backspace);
    phone.advance(2);
    EXPECT_NEAR(table.contentSize().height() - table.contentOffset().y() - table.height(), 0, 1) << moment;
  }
}

}  // namespace
