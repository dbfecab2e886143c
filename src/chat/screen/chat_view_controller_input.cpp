#include "chat/input/emoticons/total_emoticon_view.h"
#include "chat/input/input_bar.h"
#include "chat/input/select_at_member_view_controller.h"
#include "chat/screen/chat_view_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/editing/edit_menu.h"
#include "platform/views/editing/keyboard.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/window_stack.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "utilities/emoticon_manager.h"
#include "utilities/geometry.h"
#include "utilities/text.h"
#include "utilities/views.h"

#include <QKeyEvent>

namespace {

constexpr int kMostText = 2048;

}  // namespace

void ChatViewController::loadInputBar() {
  const double height = InputBar::restingHeight();
  inputBar_ = std::make_shared<InputBar>(QRectF(0, view()->height() - height, view()->width(), height));
  if (!isFromYWDataLine_) inputBar_->addEmotionButton();
  inputBar_->emotionButton()->addAction(ControlEvent::kTouchUpInside,
                                        [this](Control&) { showEmoticonView(); });
  view()->addSubview(inputBar_);

  textAnswers_.shouldChangeText = [this](TextView& view, TextRange range, const QString& replacement) {
    return shouldChangeText(view, range, replacement);
  };
  textAnswers_.didChange = [this](TextView&) { cutText(); };
  textAnswers_.didChangeHeight = [this](TextView&) { resizeAndScroll(); };
  inputBar_->inputTextView()->setDelegate(delegateOf(this, &ChatViewController::textAnswers_));
  emoticonAnswers_.didTouchEmotionListView = [this](const QString& token) {
    InputTextView& field = *inputBar_->inputTextView();
    if (field.textView()->text().size() + token.size() <= kMostText) field.setText(token);
  };
  emoticonAnswers_.emoticonViewDeleteButtonPressed = [this] {
    const QString& text = inputBar_->inputTextView()->textView()->text();
    const int length = EmoticonManager::lengthToDeleteBackwards(text);
    if (length > 0) inputBar_->replaceText({static_cast<int>(text.size()) - length, length}, {});
  };
  emoticonAnswers_.emoticonViewSendButtonPressed = [this] { sendIfWritten(); };
  resizeAndScroll();
}

// The field and its bar.

void ChatViewController::resizeAndScroll() {
  const double growth = inputBar_->inputTextView()->fitToText();
  if (growth == 0) return;
  const QRectF bar = inputBar_->frame();
  inputBar_->setFrame(bar.adjusted(0, -growth, 0, 0));
  setChatViewY();
}

void ChatViewController::moveInputBar(double bottom) {
  frame::setMaxY(*inputBar_, bottom);
  setChatViewY();
}

// Typing.

// Return sends; with Shift it breaks the line. An "@" asks who is meant, where there are several.
bool ChatViewController::shouldChangeText(TextView& view, TextRange range, const QString& replacement) {
  if (replacement == "\n" && view.isReturnPressed()) {
    sendIfWritten();
    return false;
  }
  if (replacement == "@" && !view.isUndoing() && range.length <= 1 && type_ != kSingleChat) {
    chooseMention(range);
    return false;
  }
  if (inputBar_->mayChangeText(range, replacement)) return true;
  cutText();
  return false;
}

void ChatViewController::sendIfWritten() {
  if (!inputBar_->inputTextView()->textView()->text().isEmpty()) send();
}

void ChatViewController::cutText() {
  const QString& text = inputBar_->inputTextView()->textView()->text();
  if (text.size() <= kMostText) return;
  inputBar_->cutText(int(text::beginning(text, kMostText).size()));
}

void ChatViewController::chooseMention(TextRange range) {
  const auto picker = SelectAtMemberViewController::withGroupOrPublicGroup(
      singleOrGroupChat_, [weak = weak(this), range](const Person* person, bool isEveryone) {
        const auto screen = weak.lock();
        if (!screen) return;
        if (person || isEveryone) {
          screen->inputBar_->addAtPersons({person});
        } else {
          screen->inputBar_->replaceText(range, "@");
        }
        screen->inputBar_->inputTextView()->textView()->becomeFirstResponder();
      });
  if (type_ == kGroupChat && !customGroup_) picker->setTitle("选择成员");
  presentViewController(SBNavigationController::withRoot(picker), true);
}

// Keyboard and panel: one of them at most takes room below the bar.

void ChatViewController::observeInput() {
  const auto top = [this](const Notification& notice) {
    return std::min(view()->height(), view()->fromScreen(keyboard::frame(notice).topLeft()).y());
  };
  visibleObservations_.push_back(observe(
      keyboard::kWillShow, [this, top](const Notification& notice) { keybordWillShow(top(notice)); }));
  visibleObservations_.push_back(observe(
      keyboard::kWillHide, [this, top](const Notification& notice) { keybordWillHide(top(notice)); }));
  // The menu of a message has taken the caret. It may have made room for the next one.
  visibleObservations_.push_back(observe(EditMenu::kDidHide, [this](const Notification&) {
    runOnMain([screen = weak(this)] {
      if (const auto kept = screen.lock()) kept->menuDidHide();
    });
  }));
}

// A desktop's keyboard lies elsewhere: then the caret may stay while the panel is open or messages are read.
void ChatViewController::keybordWillShow(double top) {
  isKeyboardShow_ = top < view()->height();
  views::mimicKeyboardAnimations([this, top] {
    hideEmoticonView();
    moveInputBar(top);
  });
}

void ChatViewController::keybordWillHide(double top) {
  isKeyboardShow_ = false;
  if (emoticonWillShow_) return;  // the panel places the bar
  views::mimicKeyboardAnimations([this, top] { moveInputBar(top); });
}

void ChatViewController::showEmoticonView() {
  TextView& text = *inputBar_->inputTextView()->textView();
  if (emoticonWillShow_) {
    chatViewPressed();
    text.becomeFirstResponder();
    return;
  }
  emoticonWillShow_ = true;
  const auto panel = TotalEmoticonView::sharedView();
  if (panel->superview() != view().get()) {
    panel->checkAndRelayout();
    panel->systemView()->setDelegate(delegateOf(this, &ChatViewController::emoticonAnswers_));
    view()->addSubview(panel);
    frame::setY(*panel, view()->height());
  }
  totalEmoticonView_ = panel;
  if (isKeyboardShow_) text.resignFirstResponder();
  views::mimicKeyboardAnimations([this] {
    frame::setMaxY(*totalEmoticonView_, view()->height());
    moveInputBar(frame::minY(*totalEmoticonView_));
  });
}

void ChatViewController::hideEmoticonView() {
  if (!std::exchange(emoticonWillShow_, false)) return;
  // Another screen may have it by now.
  if (totalEmoticonView_->superview() == view().get()) frame::setY(*totalEmoticonView_, view()->height());
}

void ChatViewController::chatViewPressed() {
  if (isKeyboardShow_) {
    view()->endEditing();
  } else if (emoticonWillShow_) {
    views::mimicKeyboardAnimations([this] {
      hideEmoticonView();
      moveInputBar(view()->height());
    });
  }
}

void ChatViewController::menuDidHide() {
  const bool isOver = !EditMenu::shared().isVisible() && Phone::shared().keyboardHeight == 0;
  const auto first = WindowStack::shared().firstResponder();
  if (isOver && dynamic_cast<ChatTableViewCell*>(first.get())) {
    inputBar_->inputTextView()->textView()->becomeFirstResponder();
  }
}

bool ChatViewController::keyPressed(const QKeyEvent& event) {
  if (event.key() == Qt::Key_Escape && EditMenu::shared().isVisible()) {
    EditMenu::shared().hide();
    return true;
  }
  if (event.key() == Qt::Key_Escape && emoticonWillShow_) {
    chatViewPressed();
    return true;
  }
  if (event.key() == Qt::Key_PageUp || event.key() == Qt::Key_PageDown) {
    chatView_->scrollByPage(event.key() == Qt::Key_PageUp);
    return true;
  }
  const auto& field = inputBar_->inputTextView()->textView();
  const bool isText = !event.text().isEmpty() && event.text().front().isPrint();
  if (isText && !field->isFirstResponder() && field->becomeFirstResponder()) return field->keyPressed(event);
  return ViewController::keyPressed(event);
}

// Drafts. Mentions come back as plain text.

void ChatViewController::showDraft() {
  const QString draft = singleOrGroupChat_->valueForKey("inputContent").text();
  if (draft == inputBar_->inputTextView()->textView()->text()) return;  // it has been there all the time
  inputBar_->setText(draft);
}

void ChatViewController::saveUnsendTextOrClear() {
  const QString text = inputBar_->inputTextView()->textView()->text();
  if (text == singleOrGroupChat_->valueForKey("inputContent").text()) return;
  accountStore().save([&](SaveContext& save) {
    if (auto* chat = save.take(singleOrGroupChat_)) {
      chat->setValueForKey("inputContent", text.isEmpty() ? StoredValue() : StoredValue(text));
    }
  });
}
