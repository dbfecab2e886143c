// Writing in a chat, with keys, an input method and the emoticon panel.
#include "api/accountx.h"
#include "chat/input/emoticons/total_emoticon_view.h"
#include "chat/input/input_bar.h"
#include "chat/screen/chat_view_controller.h"
#include "directory/person.h"
#include "platform/base/folders.h"
#include "platform/objects/save_context.h"
#include "platform/views/controls/button.h"
#include "platform/views/editing/clipboard.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window_stack.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"
#include "store/conversations/group_chat.h"
#include "store/conversations/group_chat_detail.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/single_chat.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDir>
#include <QInputMethodEvent>

namespace {

const QString kEveryone = "@全体成员 ";

class ChatInput : public testing::Test {
 protected:
  ChatInput() {
    QDir(folders::documents()).removeRecursively();
    const auto account = std::make_shared<Accountx>();
    account->setAccount("linyue@yunshan.com");
    account->setPersonId(1);
    Accountx::setCurrentAccount(account);
    EXPECT_TRUE(DbManager::setupDbWithAccount());
    accountStore().save([](SaveContext& save) {
      const char* names[] = {"林悦", "陈思远", "苏晴", "周明", "Anna"};
      const char* letters[] = {"L", "C", "S", "Z", "A"};
      QList<Person*> persons;
      for (int i = 0; i < 5; ++i) {
        auto* person = save.create<Person>();
        person->setPersonId(i + 1);
        person->setName(names[i]);
        person->setIndexTitle(letters[i]);
        person->setAccount(i == 0 ? "linyue@yunshan.com" : QString("p%1").arg(i + 1));
        person->setHeadPic(QString::number(i + 1));
        persons << person;
      }
      save.create<SingleChat>()->setPartners({persons[1]});
      auto* group = save.create<GroupChat>();
      group->setPartners(persons.mid(1));
      group->setCreater(persons[0]);
      group->setChatId(7);
    });
    account->setupPerson();
    root = std::make_shared<ViewController>();
    stack = SBNavigationController::withRoot(root);
    phone.show(stack);
  }
  ~ChatInput() override {
    stack->popToRootViewControllerAnimated(false);
    screen = nullptr;
    phone.advance(1);
    TotalEmoticonView::clear();
    accountStore().close();
    phone.settle();
    Accountx::setCurrentAccount(nullptr);
  }

  template <class Chat>
  void open() {
    screen = ChatViewController::withBaseChat(accountStore().main().first<Chat>());
    stack->pushViewController(screen, true);
    phone.advance(1);
  }
  void leave() {
    screen->back(false);
    phone.advance(1);
  }
  InputBar& bar() const { return *screen->inputBar(); }
  TextView& field() const { return *bar().inputTextView()->textView(); }
  QString text() const { return field().text(); }
  double barHeight() const { return bar().height(); }
  // The message that was sent last.
  QString sent() const {
    const auto& chats = screen->chatView()->chatArray;
    return chats.isEmpty() ? QString() : chats.last()->content();
  }
  void mention(const QString& name) {
    phone.type("@");
    phone.advance(1);
    EXPECT_TRUE(phone.tapText(name));
    phone.advance(1);
  }
  // As the input method does it: what it has composed so far, then what it commits.
  void compose(const QString& composed, const QString& committed = {}) {
    QInputMethodEvent event(composed, {});
    if (!committed.isEmpty()) event.setCommitString(committed);
    EXPECT_TRUE(WindowStack::shared().compose(event));
    phone.settle();
  }
  void expectWholeInView() const {
    const double top = field().contentOffset().y();
    EXPECT_GE(field().caretRect().top(), top);
    EXPECT_LE(field().caretRect().bottom(), top + field().height() + 0.01);
    EXPECT_NEAR(bar().frame().bottom(), screen->view()->height(), 0.01);
  }

  ScreenDriver phone;
  std::shared_ptr<ViewController> root;
  std::shared_ptr<SBNavigationController> stack;
  std::shared_ptr<ChatViewController> screen;
};

TEST_F(ChatInput, AnInputMethodHasTheFirstLetterWhereverTheKeysAre) {
  Screen desktop;
  const auto takesLetters = [&] {
    QInputMethodQueryEvent query(Qt::ImEnabled);
    QCoreApplication::sendEvent(&desktop, &query);
    return query.value(Qt::ImEnabled).toBool();
  };
  open<SingleChat>();
  phone.key(Qt::Key_Tab);
  ASSERT_FALSE(WindowStack::shared().firstResponder());
  EXPECT_TRUE(takesLetters());
  QInputMethodEvent empty;  // some send one when they are asked how they are
  QCoreApplication::sendEvent(&desktop, &empty);
  EXPECT_FALSE(WindowStack::shared().firstResponder());
  QInputMethodEvent letter("n", {});
  QCoreApplication::sendEvent(&desktop, &letter);
  compose("ni", {});
  compose({}, "你");
  EXPECT_EQ(text(), "你");

  phone.key(Qt::Key_Tab);
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_FALSE(takesLetters()) << "nobody writes there";
}

TEST_F(ChatInput, ReturnSendsAndShiftReturnBreaksTheLine) {
  open<SingleChat>();
  phone.key(Qt::Key_Return);
  EXPECT_EQ(sent(), "");
  phone.type("早");
  phone.keepPicture("input-one-line");
  const double one = barHeight();
  phone.key(Qt::Key_Return, Qt::ShiftModifier);
  phone.type("在吗");
  phone.settle();
  EXPECT_EQ(text(), "早\n在吗");
  EXPECT_GT(barHeight(), one);
  phone.keepPicture("input-two-lines");
  phone.key(Qt::Key_Return);
  phone.settle();
  EXPECT_EQ(sent(), "早\n在吗");
  EXPECT_EQ(text(), "");
  EXPECT_NEAR(barHeight(), one, 0.01);
}

TEST_F(ChatInput, TheFieldGrowsToFourLinesAlsoWhileTheInputMethodComposes) {
  open<SingleChat>();
  const double one = barHeight(), line = field().font().lineHeight();
  EXPECT_EQ(one, 44);
  for (int lines = 2; lines <= 7; ++lines) {
    phone.key(Qt::Key_Return, Qt::ShiftModifier);
    phone.type("第几行");
    phone.advance(0.5);
    EXPECT_NEAR(barHeight() - one, 6 + line * std::min(lines, 4) - line - 12, 0.01) << lines;
    expectWholeInView();
  }
  phone.keepPicture("input-many-lines");
  field().setText("");
  EXPECT_NEAR(barHeight(), one, 0.01);

  compose("ni'hao'ma'wo'men'yi'qi'qu'chi'wu'fan'ba'hao'bu'hao");
  EXPECT_GT(barHeight(), one);
  EXPECT_EQ(text(), "");
  expectWholeInView();
  phone.keepPicture("input-composing");
  compose({}, "你好");
  EXPECT_EQ(text(), "你好");
  EXPECT_NEAR(barHeight(), one, 0.01);
}

TEST_F(ChatInput, MentionsAreChosenAndGoAsAWhole) {
  open<GroupChat>();
  phone.type("请");
  phone.type("@");
  phone.advance(1);
  phone.keepPicture("input-members");
  ASSERT_TRUE(phone.tapText("苏晴"));
  phone.advance(1);
  phone.type("看");
  EXPECT_EQ(text(), "请@苏晴(p3) 看");
  mention("全体成员");
  EXPECT_EQ(text(), "请@苏晴(p3) 看" + kEveryone);
  phone.keepPicture("input-mention");

  // A backspace takes the last one, Pinyin in the middle of the first replaces it.
  phone.key(Qt::Key_Backspace);
  EXPECT_EQ(text(), "请@苏晴(p3) 看");
  field().setSelection({3, 0});
  compose("ni");
  compose({}, "你");
  EXPECT_EQ(text(), "请你看");
  EXPECT_EQ(field().selection(), (TextRange{2, 0}));
  EXPECT_TRUE(bar().atInfos().isEmpty());

  mention("周明");
  phone.key(Qt::Key_A, Qt::ControlModifier);
  phone.key(Qt::Key_X, Qt::ControlModifier);
  EXPECT_EQ(text(), "");
  phone.key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_EQ(text(), "请你看@周明(p4) ") << "nothing is lost by a slip";
  phone.key(Qt::Key_Y, Qt::ControlModifier);
  EXPECT_EQ(text(), "");
  phone.key(Qt::Key_V, Qt::ControlModifier);
  EXPECT_EQ(text(), "请你看@周明(p4) ");
  EXPECT_EQ(bar().atInfos(), QStringList("3,4")) << "new ones come at the end, and this moves them";
  field().setSelection({3, 7});  // without the blank behind it, as one does with the mouse
  phone.key(Qt::Key_X, Qt::ControlModifier);
  EXPECT_EQ(text(), "请你看");
  phone.key(Qt::Key_V, Qt::ControlModifier);
  field().setSelection({5, 1});
  phone.key(Qt::Key_V, Qt::ControlModifier);
  EXPECT_EQ(text(), "请你看@周明(p4)") << "in place of the whole mention";

  mention("Anna");
  phone.key(Qt::Key_Return);
  phone.settle();
  const auto* message = accountStore().main().first<GroupChatDetail>({"content = %@", "请你看  "});
  ASSERT_TRUE(message);
  EXPECT_EQ(message->atInfos(), "3,4|4,5");
}

// Nobody is told by a name alone, though the message looks the same. Of two with one name neither may be
// meant.
TEST_F(ChatInput, AMessageThatIsCopiedToCorrectItStillMentionsPeople) {
  accountStore().save([](SaveContext& save) {
    auto* other = save.create<Person>();
    other->setPersonId(9);
    other->setName("周明");
    other->setAccount("p9");
    save.first<GroupChat>()->addPartners(other);
  });
  open<GroupChat>();
  clipboard::setText("@苏晴 @周明 三点开会，@Anna 记录");
  phone.key(Qt::Key_V, Qt::ControlModifier);
  EXPECT_EQ(bar().realContent(), " @周明 三点开会， 记录");
  EXPECT_EQ(bar().atInfos(), (QStringList{"0,3", "10,5"}));
}

TEST_F(ChatInput, UndoTakesBackMentionsAndWhatWasDeletedWithThem) {
  open<GroupChat>();
  phone.type("请");
  mention("苏晴");
  const auto undo = [this] { phone.key(Qt::Key_Z, Qt::ControlModifier); };
  phone.key(Qt::Key_Backspace);
  EXPECT_EQ(text(), "请");
  undo();
  EXPECT_EQ(text(), "请@苏晴(p3) ");
  EXPECT_EQ(bar().atInfos(), QStringList("1,3")) << "she is told after all";
  undo();
  EXPECT_EQ(text(), "请");
  undo();
  EXPECT_EQ(text(), "");
  phone.key(Qt::Key_Y, Qt::ControlModifier);
  EXPECT_EQ(text(), "请");
  undo();

  mention("苏晴");
  undo();
  EXPECT_EQ(text(), "");
  EXPECT_TRUE(bar().atInfos().isEmpty()) << "nobody is meant any more";

  phone.type("@");
  phone.advance(1);
  phone.tapText(" 返回");
  phone.advance(1);
  phone.type("苏晴");
  clipboard::setText(" 请看一下");
  phone.key(Qt::Key_V, Qt::ControlModifier);
  ASSERT_EQ(bar().atInfos(), QStringList("0,3"));
  undo();
  EXPECT_EQ(text(), "@苏晴") << "only what was pasted";
}

TEST_F(ChatInput, OneCanAlwaysWriteOnAndEscapeLeavesStepByStep) {
  open<SingleChat>();
  phone.type("a");
  phone.drag({100, 200}, {140, 200});  // not far enough to leave
  phone.advance(1);
  ASSERT_EQ(stack->topViewController(), screen);
  phone.type("b");
  screen->view()->endEditing();
  phone.type("c");
  EXPECT_EQ(text(), "abc");

  phone.tapView(*bar().emotionButton());
  phone.advance(1);
  ASSERT_LT(bar().frame().bottom(), screen->view()->height());
  phone.drag({190, 545}, {290, 545});  // below the emoticons, past the end of whose pages one may slip
  phone.advance(1);
  ASSERT_EQ(stack->topViewController(), screen);
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_EQ(bar().frame().bottom(), screen->view()->height());
  ASSERT_EQ(stack->topViewController(), screen);
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_EQ(stack->topViewController(), root);
}

TEST_F(ChatInput, TheMembersOfAGroupStandBelowWhoManagesItAndCanBeSearched) {
  accountStore().save([](SaveContext& save) {
    auto* group = save.create<PublicGroupChat>();
    const auto person = [&](int id) { return save.first<Person>({"personId = %d", id}); };
    group->setName("登山");
    group->setChatState(1);
    group->setPartners({person(1), person(2), person(3), person(4), person(5)});
    group->setCreater(person(4));
    group->setAdmins({person(3)});
    person(5)->setIndexTitle("{");
  });
  open<PublicGroupChat>();
  phone.type("@");
  phone.advance(1);
  phone.keepPicture("input-group-members");
  QString shown = phone.texts().join(' ');
  EXPECT_TRUE(shown.contains("全体成员 群主、管理员 周明 群主 苏晴 管理员 C 陈思远 L 林悦 我 # Anna"))
      << shown.toStdString();
  phone.tapText("群组搜索");
  phone.type("P");
  phone.advance(1);
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_EQ(text(), "") << "any of the hits may be meant";
  phone.type("2");
  phone.advance(1);
  phone.keepPicture("input-members-search");
  phone.key(Qt::Key_Return);  // the only hit, in place of everybody
  phone.advance(1);
  EXPECT_EQ(bar().atInfos(), QStringList("0,2"));
}

TEST_F(ChatInput, AnInputMethodHasTheCaretBeforeTheFirstKey) {
  open<GroupChat>();
  phone.type("@");
  phone.advance(0.1);  // the members are still on their way
  compose("p3");
  phone.advance(1);
  EXPECT_EQ(phone.texts().count("苏晴"), 2) << "the hit lies over the list";
  phone.key(Qt::Key_Escape);
  phone.advance(0.5);
  EXPECT_EQ(phone.texts().count("苏晴"), 1) << "the search has ended, the members stay";
  compose("p4");
  phone.advance(0.5);
  phone.key(Qt::Key_Down);
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_EQ(text(), "@周明(p4) ");

  phone.tapView(*bar().voiceButton());
  phone.key(Qt::Key_Return);
  phone.key(Qt::Key_Backspace);
  phone.advance(0.5);
  EXPECT_EQ(bar().mode(), InputBar::kVoice);
  EXPECT_EQ(sent(), "") << "nobody sees the text behind the record button";
  compose("ni");
  EXPECT_EQ(bar().mode(), InputBar::kText);
  compose({}, "你");
  EXPECT_EQ(text(), "@周明(p4) 你");
  phone.tapView(*bar().voiceButton());
  phone.type("a");
  EXPECT_EQ(bar().mode(), InputBar::kText);
  EXPECT_EQ(text(), "@周明(p4) 你a");
}

TEST_F(ChatInput, LosesNothingThatIsWrittenWhileAScreenComesOrGoes) {
  screen = ChatViewController::withBaseChat(accountStore().main().first<GroupChat>());
  stack->pushViewController(screen, true);
  phone.advance(0.1);
  clipboard::setText("请");
  phone.key(Qt::Key_V, Qt::ControlModifier);
  compose("ni");
  compose({}, "你");
  phone.advance(1);
  EXPECT_EQ(text(), "请你");

  phone.type("@");
  phone.advance(1);
  phone.type("p4");
  phone.advance(0.5);
  phone.key(Qt::Key_Down);
  phone.key(Qt::Key_Return);
  phone.key(Qt::Key_Return);  // the finger bounced
  phone.advance(0.1);
  phone.type("a");
  compose({}, "看");
  phone.type("@");
  phone.type("p3");
  phone.advance(1);
  phone.key(Qt::Key_Down);
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_EQ(text(), "请你@周明(p4) a看@苏晴(p3) ");
  EXPECT_EQ(sent(), "");
}

TEST_F(ChatInput, GoingBackFromTheMembersLeavesAnAt) {
  open<GroupChat>();
  phone.type("ab");
  field().setSelection({1, 0});
  phone.type("@");
  phone.advance(1);
  ASSERT_TRUE(phone.tapText(" 返回"));
  phone.advance(1);
  phone.type("c");
  EXPECT_EQ(text(), "a@cb");
  leave();
  open<SingleChat>();
  phone.type("@");
  EXPECT_EQ(text(), "@");
}

TEST_F(ChatInput, EmoticonsComeFromThePanelBesideWhichOneTypesOn) {
  open<SingleChat>();
  phone.type("好");
  phone.tapView(*bar().emotionButton());
  phone.advance(1);
  EXPECT_NEAR(bar().frame().bottom(), screen->view()->height() - TotalEmoticonView::kHeight, 0.01);
  const auto panel = TotalEmoticonView::sharedView();
  const QPointF first = panel->convert(QPointF(20, 20), nullptr);
  phone.tap(first);
  phone.tap(first);
  EXPECT_EQ(text(), "好[/:WEIXIAO][/:WEIXIAO]");
  const QPointF erase = panel->convert(QPointF(300, 120), nullptr);
  phone.tap(erase);
  EXPECT_EQ(text(), "好[/:WEIXIAO]");
  phone.type("！");
  phone.keepPicture("input-panel");
  EXPECT_EQ(text(), "好[/:WEIXIAO]！");
  phone.tapView(*panel->sendButton());
  phone.advance(1);
  EXPECT_EQ(sent(), "好[/:WEIXIAO]！");
  phone.tap(erase);

  phone.tapView(*bar().emotionButton());
  phone.advance(1);
  EXPECT_NEAR(bar().frame().bottom(), screen->view()->height(), 0.01);

  // Another chat takes the panel, and this one takes it back.
  phone.tapView(*bar().emotionButton());
  phone.advance(1);
  const auto below = screen;
  open<GroupChat>();
  EXPECT_EQ(below->inputBar()->frame().bottom(), below->view()->height());
  phone.tapView(*bar().emotionButton());
  phone.advance(1);
  phone.tap(first);
  EXPECT_EQ(text(), "[/:WEIXIAO]");
  EXPECT_EQ(below->inputBar()->inputTextView()->textView()->text(), "");
}

TEST_F(ChatInput, NoMoreThanAMessageHoldsAndNoCharacterInHalf) {
  open<GroupChat>();
  clipboard::setText(QString(2047, 'a') + "😀b");
  phone.key(Qt::Key_V, Qt::ControlModifier);
  EXPECT_EQ(text(), QString(2047, 'a'));
  EXPECT_TRUE(phone.shows("已超过2048个字符上限！")) << "nobody sees that the end is missing";
  phone.advance(3);
  phone.tapView(*bar().emotionButton());
  phone.advance(1);
  phone.tap(TotalEmoticonView::sharedView()->convert(QPointF(20, 20), nullptr));
  EXPECT_EQ(text().size(), 2047);

  // A mention that would be cut goes.
  field().setSelection({0, 10});
  phone.key(Qt::Key_Backspace);
  mention("全体成员");
  const QString written = text();
  EXPECT_EQ(written.size(), 2043);
  field().setSelection({0, 0});
  clipboard::setText("123456");
  phone.key(Qt::Key_V, Qt::ControlModifier);
  EXPECT_EQ(text(), "123456" + QString(2037, 'a'));
  EXPECT_EQ(field().selection(), (TextRange{6, 0}));
  EXPECT_EQ(bar().realContent(), text());
  phone.key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_EQ(text(), written) << "copied by mistake, it has cost nothing";
  EXPECT_EQ(bar().atInfos(), QStringList("2037,0"));
  phone.advance(3);
}

TEST_F(ChatInput, WhatWasNotSentIsThereAgain) {
  open<GroupChat>();
  phone.type("明天");
  mention("全体成员");
  mention("苏晴");
  const QStringList mentions = bar().atInfos();
  leave();
  EXPECT_EQ(accountStore().main().first<GroupChat>()->inputContent(), "明天" + kEveryone + "@苏晴(p3) ");
  open<GroupChat>();
  EXPECT_EQ(bar().realContent(), "明天  ");
  EXPECT_EQ(bar().atInfos(), mentions);
  phone.key(Qt::Key_A, Qt::ControlModifier);
  phone.key(Qt::Key_Backspace);
  leave();
  EXPECT_TRUE(accountStore().main().first<GroupChat>()->inputContent().isEmpty());
}

TEST_F(ChatInput, ALongDraftIsShownWhereOneWritesOn) {
  open<GroupChat>();
  phone.type(QString(80, u'文'));
  leave();
  open<GroupChat>();
  const TextView& field = *bar().inputTextView()->textView();
  EXPECT_EQ(field.selection().location, 80);
  EXPECT_TRUE(field.bounds().contains(field.caretRect().center()));
}

}  // namespace
