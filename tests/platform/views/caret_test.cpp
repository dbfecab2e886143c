#include "platform/views/bars/search_bar.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controllers/search_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/editing/edit_menu.h"
#include "platform/views/editing/text_view.h"
#include "platform/views/tree/window_stack.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>

#include <QInputMethodEvent>

namespace {

std::shared_ptr<Window> barrier() {
  auto window = std::make_shared<Window>();
  window->isBarrier = true;
  window->setLevel(kWindowLevelAlert);
  window->setHidden(false);
  return window;
}

// Any key answers it.
struct Question : Window {
  const std::shared_ptr<Window> below = WindowStack::shared().keyWindow();

  bool keyPressed(const QKeyEvent&) override {
    setHidden(true);
    below->makeKey();
    return true;
  }
};

// A screen with a text and a button, in a stack of screens.
class Caret : public testing::Test {
 protected:
  Caret() {
    text->setFrame({20, 100, 200, 60});
    button->setFrame({20, 300, 200, 40});
    button->addAction(ControlEvent::kTouchUpInside, [this](Control&) { sent << text->text(); });
    screen->view()->addSubview(text);
    screen->view()->addSubview(button);
    phone.show(stack);
    phone.advance(1);
    text->becomeFirstResponder();
  }

  void compose(const QString& letters) {
    QInputMethodEvent event(letters, {});
    text->textInput()->inputMethodEvent(event);
  }

  ScreenDriver phone;
  const std::shared_ptr<TextView> text = std::make_shared<TextView>();
  const std::shared_ptr<Button> button = std::make_shared<Button>();
  const std::shared_ptr<ViewController> screen = std::make_shared<ViewController>();
  const std::shared_ptr<NavigationController> stack = NavigationController::withRoot(screen);
  QStringList sent;
};

}  // namespace

TEST_F(Caret, ComesBackFromWhateverHasCoveredTheText) {
  std::shared_ptr<Window> alert, question;
  const std::pair<const char*, std::vector<std::function<void()>>> covers[] = {
      {"an alert", {[&] { alert = barrier(); }, [&] { alert.reset(); }}},
      {"two that go in the wrong order",
       {[&] { alert = barrier(); }, [&] { question = barrier(); }, [&] { alert.reset(); },
        [&] { question.reset(); }}},
      {"a screen that is pushed",
       {[&] { stack->pushViewController(std::make_shared<ViewController>(), true); },
        [&] { stack->popViewControllerAnimated(true); }}},
      {"a screen that is presented by an alert's answer",
       {[&] { alert = barrier(); },
        [&] {
          stack->presentViewController(std::make_shared<ViewController>(), true);
          phone.advance(0.1);
          alert.reset();
        },
        [&] { stack->dismissViewControllerAnimated(true); }}},
      {"an alert that was there before the text wanted the caret",
       {[&] {
          text->resignFirstResponder();
          alert = barrier();
          text->becomeFirstResponder();
        },
        [&] { alert.reset(); }}},
  };
  for (const auto& [name, steps] : covers) {
    SCOPED_TRACE(name);
    text->setText("");
    for (const auto& step : steps) {
      EXPECT_EQ(text->text(), "");
      step();
      phone.advance(1);
      phone.type("a");
    }
    EXPECT_EQ(text->text(), "a") << "only what is typed when nothing covers it any more";
  }
}

TEST_F(Caret, DoesNotComeBackWhereItIsNoLongerWanted) {
  const auto other = std::make_shared<TextField>(QRectF(20, 200, 200, 30));
  screen->view()->addSubview(other);
  {
    const auto alert = barrier();
    text->setUserInteractionEnabled(false);
  }
  EXPECT_FALSE(text->isFirstResponder()) << "what can't be touched can't be written in";
  text->setUserInteractionEnabled(true);
  other->becomeFirstResponder();
  other->resignFirstResponder();
  { const auto alert = barrier(); }
  EXPECT_FALSE(text->isFirstResponder()) << "somebody else has had it since";

  const auto search = SearchController::withHost(*screen);
  screen->view()->addSubview(search->searchBar());
  search->searchBar()->becomeFirstResponder();
  stack->pushViewController(std::make_shared<ViewController>(), true);
  phone.advance(1);
  stack->popViewControllerAnimated(true);
  phone.advance(1);
  EXPECT_FALSE(search->isActive()) << "a search ends when its screen is covered";
}

TEST_F(Caret, ReturnConfirmsNoLongText) {
  const auto press = [this](Qt::KeyboardModifiers modifiers, bool hasCaret) {
    text->setText("a");
    sent.clear();
    hasCaret ? text->becomeFirstResponder() : text->resignFirstResponder();
    phone.key(Qt::Key_Return, modifiers, "\r");
    return sent.isEmpty() ? text->text() : "sent " + sent.join(' ');
  };
  key_buttons::confirmWith(button, key_buttons::Text::kLong);
  EXPECT_EQ(press(Qt::NoModifier, true), "a\n");
  EXPECT_EQ(press(Qt::NoModifier, false), "a");
  EXPECT_EQ(press(Qt::ControlModifier, true), "sent a");
  EXPECT_EQ(press(Qt::ControlModifier, false), "sent a");

  const auto form = std::make_shared<Button>(button->frame());
  form->addAction(ControlEvent::kTouchUpInside, [this](Control&) { sent << text->text(); });
  screen->view()->addSubview(form);
  key_buttons::confirmWith(form);
  EXPECT_EQ(press(Qt::NoModifier, true), "sent a");
  EXPECT_EQ(press(Qt::NoModifier, false), "sent a");
  EXPECT_EQ(press(Qt::ShiftModifier, true), "a\n");
}

TEST_F(Caret, AQuickOrHeldReturnConfirmsOnlyWhatWasInFront) {
  key_buttons::confirmWith(button);
  text->setText("a");
  const auto opener = std::make_shared<Button>(QRectF(20, 200, 200, 40));
  opener->addAction(ControlEvent::kTouchUpInside, [this](Control&) { text->becomeFirstResponder(); });
  screen->view()->addSubview(opener);
  std::shared_ptr<Question> question;
  const std::pair<const char*, std::function<void()>> covers[] = {
      {"a button that leads to the text", [&] { phone.key(Qt::Key_Tab); }},
      {"a question",
       [&] {
         question = std::make_shared<Question>();
         question->isBarrier = true;
         question->setLevel(kWindowLevelAlert);
         question->makeKeyAndVisible();
       }},
      {"a screen", [&] {
         const auto above = std::make_shared<ViewController>();
         const auto done = std::make_shared<Button>(QRectF(20, 300, 200, 40));
         done->addAction(ControlEvent::kTouchUpInside,
                         [this](Control&) { stack->popViewControllerAnimated(false); });
         above->view()->addSubview(done);
         key_buttons::confirmWith(done);
         stack->pushViewController(above, true);
       }}};
  const auto press = [](bool isHeld) {
    WindowStack::shared().key(QKeyEvent(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier, "\r", isHeld));
  };
  for (const auto& [name, cover] : covers) {
    for (const bool isHeld : {false, true}) {
      SCOPED_TRACE(testing::Message() << name << (isHeld ? ", held" : ", twice"));
      cover();
      phone.advance(1);
      press(false);
      phone.advance(isHeld ? 0.6 : 0.2);
      EXPECT_TRUE(text->isFirstResponder());
      press(isHeld);
      EXPECT_EQ(sent, QStringList());
      phone.advance(1);
      press(false);
      EXPECT_EQ(sent, QStringList("a"));
      sent.clear();
      phone.advance(1);
    }
  }
}

TEST_F(Caret, WhatIsBeingComposedIsWrittenWhenOneTurnsAway) {
  text->setText("我们");
  compose("ming tian");
  phone.tapView(*button);
  EXPECT_EQ(sent, QStringList("我们ming tian"));
  EXPECT_FALSE(text->isComposing());

  compose("a");
  stack->pushViewController(std::make_shared<ViewController>(), true);
  EXPECT_EQ(text->text(), "我们ming tiana");
}

TEST_F(Caret, EscapeClosesTheMenuAndNothingElse) {
  stack->setViewControllers({std::make_shared<ViewController>(), screen}, false);
  text->becomeFirstResponder();
  text->setText("a");
  phone.rightClick(ScreenDriver::middleOf(*text));
  ASSERT_TRUE(EditMenu::shared().isVisible());
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_FALSE(EditMenu::shared().isVisible());
  EXPECT_EQ(stack->topViewController(), screen);
  EXPECT_TRUE(text->isFirstResponder());

  phone.rightClick(ScreenDriver::middleOf(*text));
  stack->popViewControllerAnimated(true);
  EXPECT_FALSE(EditMenu::shared().isVisible()) << "it goes with the text that it was for";
  phone.advance(1);
}
