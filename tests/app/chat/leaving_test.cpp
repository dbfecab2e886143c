// How a chat ends when it isn't the user who leaves it.
#include "api/shell.h"
#include "api/singleton_object.h"
#include "app/chat/chat_room.h"
#include "platform/base/localized.h"
#include "platform/views/tree/application_notices.h"
#include "service/messages/sample_messages.h"
#include "store/conversations/group_chat.h"

namespace {

using LeavingAChat = ChatRoom;

TEST_F(LeavingAChat, AForcedLogoutKeepsTheDraftAndLeavesNothingOverTheLoginScreen) {
  QImage picture(300, 200, QImage::Format_RGB32);
  picture.fill(Qt::darkCyan);
  library.add("湖.jpg", picture);
  SampleMessages(service, library.path()).send(SampleMessages::kPicture, other(), me());
  const auto more = [this](const char* button) {
    tap(*chat().inputBar()->moreButton());
    tap(button);
  };
  const auto menu = [this] { phone.rightClick(ScreenDriver::middleOf(*cellOf(last()).baseView())); };
  const std::pair<const char*, std::function<void()>> cases[] = {
      {"nothing", [] {}},
      {"menu", menu},
      {"browser", [&] { tap(last()); }},
      {"browser's sheet",
       [&] {
         tap(last()), phone.longPress({160, 280});
       }},
      {"album", [&] { more("照片"); }},
      {"doodle", [&] { more("涂鸦"); }},
      {"emoticons", [&] { tap(*chat().inputBar()->emotionButton()); }},
  };
  QString draft;
  QStringList loginTexts;
  for (const auto& [name, open] : cases) {
    SCOPED_TRACE(name);
    phone.advance(1);
    phone.type("x");
    draft += 'x';
    open();
    phone.advance(1);
    const std::weak_ptr<ViewController> screen = stack()->viewControllers().at(1);
    sendAway("malong", 6);
    tap(localized("confirm"));
    if (loginTexts.isEmpty()) loginTexts = phone.texts();
    EXPECT_EQ(phone.texts().size(), loginTexts.size()) << phone.texts().join('|').toStdString();
    EXPECT_TRUE(screen.expired());
    enter();
    ASSERT_EQ(chat().inputBar()->realContent(), draft);
  }
}

TEST_F(LeavingAChat, TheTimeOfSendingIsKeptNoLongerThanTheMessageIsOnItsWay) {
  network.fate = [](bool isFromClient, const QByteArray&) {
    return LoopbackNetwork::Copies{isFromClient ? 0 : 1.5};
  };
  chat().sendText("晚点见", {});
  phone.advance(0.5);
  const QString key = last().objectID().uri();
  EXPECT_TRUE(SingletonObject::sendDateDic().value(key).isValid());
  phone.key(Qt::Key_Escape);
  phone.advance(3);
  EXPECT_FALSE(SingletonObject::sendDateDic().value(key).isValid());
  network.fate = nullptr;
}

// On a train the line goes just then. The mark beside the message is seen only by who opens the chat again.
TEST_F(LeavingAChat, TheListTellsThatTheLastMessageHasNotLeft) {
  const QString failed = localized("发送失败");
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{}; };
  phone.type("我在路上");
  phone.key(Qt::Key_Return);
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_FALSE(phone.shows(failed));
  phone.advance(60);
  EXPECT_TRUE(phone.shows(failed));
  network.fate = nullptr;
  phone.advance(60);
  EXPECT_TRUE(phone.shows(failed)) << "nobody sends it again by himself";
  phone.keepPicture("list-failed-message");

  tap("我在路上");
  ASSERT_TRUE(last().state() & kChatStateFail);
  tap(*partOf<Button>(cellOf(last())));
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_FALSE(phone.shows(failed));
}

TEST_F(LeavingAChat, WhatComesForACoveredChatStaysUnreadWhenTheUserTurnsAway) {
  BaseChat* const conversation = chat().singleOrGroupChat();
  router::openPersonCard(person("pengbo"));
  phone.advance(1);
  BaseChatSendVo text;
  text.type = 1;
  text.recverIds = {me()};
  text.context = "还在吗";
  service.im.chat().sendText(other(), text);
  phone.advance(1);
  postNotification(kApplicationWillResignActiveNotification);
  postNotification(kApplicationDidBecomeActiveNotification);
  EXPECT_EQ(conversation->unReadNum(), 1);
}

TEST_F(LeavingAChat, OneWithoutOtherMembersAsksForSomeAndClosesWithAllAboveItWhenItWasLeft) {
  const auto below = stack()->topViewController();
  router::openChatWithPersons({});
  phone.advance(1);
  const auto* group = dynamic_cast<GroupChat*>(chat().singleOrGroupChat());
  phone.type("hello");
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_TRUE(messages().isEmpty());
  tap(localized("confirm"));
  EXPECT_EQ(stack()->topViewController()->title(), "选择联系人");

  Shell::shared()->closeGroupChat(group->chatId() + 1);
  EXPECT_EQ(stack()->viewControllers().size(), 4U);
  Shell::shared()->closeGroupChat(group->chatId());
  phone.advance(1);
  EXPECT_EQ(stack()->topViewController(), below);
}

}  // namespace
