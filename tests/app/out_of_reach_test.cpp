#include "app/app_test.h"
#include "platform/views/editing/text_field.h"
#include "ui_kit/alerts/overlay_window.h"

namespace {

// What has gone from the screen, or lies behind a lock, hears of no touch and no key.
class OutOfReach : public AppTest {
 protected:
  void openChat() {
    signIn("linyue");
    BaseChatSendVo text;
    text.type = 1;
    text.recverIds = {idOf("linyue")};
    text.context = "在吗";
    service.im.chat().sendText(idOf("chenmo"), text);
    phone.advance(1);
    phone.tapText("陈默");
    phone.advance(1);
    ASSERT_TRUE(main()->openConversation());
  }
};

TEST_F(OutOfReach, AButtonThatIsHeldWhileItsScreenGoesDoesNothing) {
  for (const QPointF& button : {QPointF(300, 546), QPointF(300, 42)}) {
    openChat();
    phone.press(button);
    phone.key(Qt::Key_Escape);
    phone.advance(1);
    const QStringList shown = phone.texts();
    phone.release();
    phone.advance(1);
    EXPECT_EQ(phone.texts(), shown);
    main()->dismissSelfAnimated(false);
    phone.advance(1);
  }
}

TEST_F(OutOfReach, ASwipeBackEndsWithTheLogin) {
  openChat();
  phone.press({5, 300});
  for (const double x : {30, 60, 120}) phone.move({x, 300});
  sendAway("linyue", 6);
  phone.move({250, 300});
  phone.release();
  phone.advance(1);
  ASSERT_TRUE(form());
  EXPECT_EQ(form()->convert(QPointF(), nullptr), QPointF())
      << "it stands where the finger had drawn the chat";
}

TEST_F(OutOfReach, NoKeyReachesTheChatOrAnAlertBelowALock) {
  openChat();
  phone.type("早");
  const auto chatField = WindowStack::shared().firstResponder();
  const auto lock = std::make_shared<OverlayWindow>();
  const auto password = std::make_shared<TextField>(QRectF(0, 100, 200, 40));
  lock->addSubview(password);
  lock->isBarrier = true;
  lock->open(LockOverlay::kLevel);
  EXPECT_FALSE(WindowStack::shared().firstResponder()) << "or an input method would write there";
  EXPECT_FALSE(chatField->becomeFirstResponder());
  phone.type("behind");
  phone.key(Qt::Key_Return);
  phone.key(Qt::Key_Escape);

  int answers = 0;
  const auto question = TQAlertView::withTitle({}, "退出？", {}, "确定");
  question->buttonActionHandler = [&answers](int) { ++answers; };
  question->show();
  phone.advance(1);
  phone.key(Qt::Key_Return);
  phone.key(Qt::Key_Tab);
  phone.type("1234");
  phone.advance(1);
  EXPECT_EQ(answers, 0);
  EXPECT_EQ(password->text(), "1234");
  EXPECT_FALSE(phone.shows("behind"));
  EXPECT_TRUE(main()->openConversation());

  lock->park();
  lock->setHidden(true);
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_EQ(answers, 1);
}

}  // namespace
