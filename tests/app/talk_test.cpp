#include "api/router.h"
#include "app/app_test.h"
#include "chat/screen/chat_view_controller.h"
#include "directory/person.h"
#include "platform/objects/object_context.h"
#include "platform/views/controllers/navigation_controller.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/chat_state.h"

namespace {

class ChatTest : public AppTest {
 protected:
  ChatTest() { router::openChat.with(ChatViewController::withBaseChat); }
  // Somebody without a client writes to the user, or to a group.
  void say(const QString& from, const QString& text, quint32 type, quint32 to) {
    BaseChatSendVo message;
    message.type = type;
    message.recverIds = {to};
    message.context = text;
    service.im.chat().sendText(idOf(from), message);
  }
  static std::shared_ptr<ChatViewController> chat() {
    return std::dynamic_pointer_cast<ChatViewController>(main()->navigationController()->topViewController());
  }
  QStringList texts() const {
    QStringList texts;
    for (const BaseChat* message : chat()->chatView()->chatArray) texts << message->content();
    return texts;
  }
  void write(const QString& text) {
    phone.tap({100, 546});
    phone.type(text);
    phone.key(Qt::Key_Return);
  }
};

}  // namespace

TEST_F(ChatTest, IsOpenedFromTheListAndAnswered) {
  signIn("zhangwei");
  phone.advance(3);
  say("chenmo", "在吗？", 1, idOf("zhangwei"));
  phone.advance(1);
  ASSERT_TRUE(phone.tapText("陈默"));
  phone.advance(1);
  ASSERT_TRUE(chat());
  write("在，什么事？");
  phone.advance(5);
  phone.keepPicture("chat-answered");
  ASSERT_EQ(texts().size(), 3) << "the colleague has answered";
  EXPECT_EQ(texts()[1], "在，什么事？");
  EXPECT_EQ(chat()->chatView()->chatArray[1]->state(), kChatStateSend | kChatStateSucc);
}

TEST_F(ChatTest, BeginsWithSeveralPersons) {
  signIn("zhangwei");
  phone.advance(3);
  QList<Person*> persons;
  for (const char* name : {"chenmo", "suqing"}) {
    persons << accountStore().main().first<Person>({"personId = %lld", idOf(name)});
  }
  main()->navigationController()->pushViewController(ChatViewController::newGroupWithPersonGroup(persons),
                                                     true);
  phone.advance(1);
  write("大家好");
  phone.advance(5);
  phone.keepPicture("chat-several");
  EXPECT_EQ(chat()->title(), "多人会话(3人)");
  ASSERT_GE(texts().size(), 1);
  EXPECT_EQ(texts()[0], "大家好");
  EXPECT_EQ(chat()->chatView()->chatArray[0]->state(), kChatStateSend | kChatStateSucc);
}

TEST_F(ChatTest, AnswersGoToWhomTheKeysWereLedHoweverQuickTheyAre) {
  signIn("zhangwei");
  phone.advance(3);
  for (const double pause : {0.05, 0.15, 0.25}) {
    SCOPED_TRACE(pause);
    for (const char* name : {"chenmo", "suqing", "linyue"}) {
      say(name, "在吗？", 1, idOf("zhangwei"));
      phone.advance(1);
    }
    const auto keys = [&](std::initializer_list<int> keys) {
      for (const int key : keys) {
        phone.key(key);
        phone.advance(pause);
      }
    };
    keys({Qt::Key_Home, Qt::Key_Return, Qt::Key_Escape, Qt::Key_Down, Qt::Key_Return});
    ASSERT_TRUE(chat());
    EXPECT_EQ(chat()->title(), "苏晴");
    phone.key(Qt::Key_A, Qt::NoModifier, "a");  // while his chat still slides in
    phone.key(Qt::Key_Backspace);
    phone.advance(1);
    keys({Qt::Key_Escape, Qt::Key_Down});
    phone.advance(1);
    say("chenmo", "还在吗？", 1, idOf("zhangwei"));
    phone.advance(pause);
    phone.key(Qt::Key_Return);  // his row is still on its way to the top
    phone.advance(1);
    ASSERT_TRUE(chat());
    EXPECT_EQ(chat()->title(), "陈默");
    phone.key(Qt::Key_Escape);
    phone.advance(1);
  }
}
