#include "api/router.h"
#include "chat/input/input_bar.h"
#include "chat/input/select_at_member_view_controller.h"
#include "chat/input/voice/voice_recording.h"
#include "chat/screen/actions/message_actions.h"
#include "chat/screen/chat_view_controller.h"
#include "chat/screen/sending/picture_sources.h"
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
  if (!isFromYWDataLine_) inputBar_->addVoiceButton();
  constexpr auto kTap = ControlEvent::kTouchUpInside;
  inputBar_->voiceButton()->addAction(kTap, [this](Control&) { textAndAudioExchange(); });
  inputBar_->emotionButton()->addAction(kTap, [this](Control&) { togglePanel(InputPanels::kEmoticons); });
  inputBar_->moreButton()->addAction(kTap, [this](Control&) { togglePanel(InputPanels::kMore); });
  view()->addSubview(inputBar_);

  textAnswers_.shouldChangeText = [this](TextView& view, TextRange range, const QString& replacement) {
    return shouldChangeText(view, range, replacement);
  };
  textAnswers_.didChange = [this](TextView&) { cutText(); };
  textAnswers_.didChangeHeight = [this](TextView&) { resizeAndScroll(); };
  inputBar_->inputTextView()->setDelegate(delegateOf(this, &ChatViewController::textAnswers_));

  recording_ = VoiceRecording::withBar(*this, *inputBar_);
  recording_->willRecord = [this] {
    actions_->stopPlay();
    chatViewPressed();
  };
  recording_->didRecord = [this](const QString& path, int duration, quint32 id) {
    sendAudio(path, duration, id);
  };
  loadPanels();
  resizeAndScroll();
}

void ChatViewController::loadPanels() {
  panels_ = std::make_shared<InputPanels>(*view());
  panels_->emoticons.didTouchEmotionListView = [this](const QString& token) {
    InputTextView& field = *inputBar_->inputTextView();
    if (field.textView()->text().size() + token.size() <= kMostText) field.setText(token);
  };
  panels_->emoticons.emoticonViewDeleteButtonPressed = [this] {
    const QString& text = inputBar_->inputTextView()->textView()->text();
    const int length = EmoticonManager::lengthToDeleteBackwards(text);
    if (length > 0) inputBar_->replaceText({static_cast<int>(text.size()) - length, length}, {});
  };
  panels_->emoticons.emoticonViewSendButtonPressed = [this] { sendIfWritten(); };
  panels_->customEmoticons.didSendDefineEmotionPath = [this](const QString& path, quint32 fileId) {
    outgoing_pictures::sendEmoticon(sender_, path, fileId);
  };
  panels_->customEmoticons.defineEmotionManageButtonPressed = [] { router::manageEmoticons(); };
  panels_->photoPressed = [this] { pictures_->pickAnImageFromLibrary(); };
  panels_->takePhotoPressed = [this] { pictures_->takeAnImage(); };
  panels_->filePressed = [this] { router::chooseFileForChat(ref(this)); };
  panels_->tuyaPressed = [this] { pictures_->openDoodleBoard(); };
}

// The field and its bar.

void ChatViewController::resizeAndScroll() {
  if (inputBar_->mode() != InputBar::kText) return;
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
    panels_->hide();
    moveInputBar(top);
  });
}

void ChatViewController::keybordWillHide(double top) {
  isKeyboardShow_ = false;
  if (panels_->shown() != InputPanels::kNone) return;  // the panel places the bar
  views::mimicKeyboardAnimations([this, top] { moveInputBar(top); });
}

void ChatViewController::togglePanel(InputPanels::Panel panel) {
  if (panels_->shown() == panel) {
    chatViewPressed();
    return beginWriting();
  }
  pictures_->removeTipView();
  views::mimicKeyboardAnimations([this, panel] {
    if (panel == InputPanels::kEmoticons) inputBar_->changeToMode(InputBar::kText);
    moveInputBar(panels_->show(panel));
  });
  if (isKeyboardShow_) inputBar_->inputTextView()->resignFirstResponder();
  if (panel == InputPanels::kMore) pictures_->checkLatestAssetAndShow(inputBar_);
}

void ChatViewController::beginWriting() {
  if (inputBar_->mode() == InputBar::kVoice) textAndAudioExchange();
  inputBar_->inputTextView()->textView()->becomeFirstResponder();
}

void ChatViewController::textAndAudioExchange() {
  views::mimicKeyboardAnimations([this] {
    panels_->hide();
    inputBar_->changeMode();
    moveInputBar(view()->height());
  });
  if (inputBar_->mode() != InputBar::kText) return;
  resizeAndScroll();
  if (Phone::shared().keyboardHeight == 0) beginWriting();
}

void ChatViewController::chatViewPressed() {
  pictures_->removeTipView();
  if (isKeyboardShow_) {
    view()->endEditing();
  } else if (panels_->shown() != InputPanels::kNone) {
    views::mimicKeyboardAnimations([this] {
      panels_->hide();
      moveInputBar(view()->height());
    });
  }
}

void ChatViewController::menuDidHide() {
  const bool isOver = !EditMenu::shared().isVisible() && Phone::shared().keyboardHeight == 0;
  const auto first = WindowStack::shared().firstResponder();
  if (isOver && inputBar_->mode() == InputBar::kText && dynamic_cast<ChatTableViewCell*>(first.get()))
    beginWriting();
}

void ChatViewController::touchesBegan(Touch& touch) {
  if (!recording_->touchesBegan(touch)) ViewController::touchesBegan(touch);
}

void ChatViewController::touchesMoved(Touch& touch) {
  if (!recording_->touchesMoved(touch)) ViewController::touchesMoved(touch);
}

void ChatViewController::touchesEnded(Touch& touch) {
  if (!recording_->touchesEnded(touch)) ViewController::touchesEnded(touch);
}

void ChatViewController::touchesCancelled(Touch& touch) {
  if (!recording_->touchesCancelled(touch)) ViewController::touchesCancelled(touch);
}

bool ChatViewController::keyPressed(const QKeyEvent& event) {
  if (recording_->isRecording()) {
    if (event.key() == Qt::Key_Escape) recording_->stopAndDeleteRecord();
    return true;
  }
  if (event.key() == Qt::Key_Escape && EditMenu::shared().isVisible()) {
    EditMenu::shared().hide();
    return true;
  }
  if (event.key() == Qt::Key_Escape && panels_->shown() != InputPanels::kNone) {
    chatViewPressed();
    return true;
  }
  if (event.key() == Qt::Key_PageUp || event.key() == Qt::Key_PageDown) {
    chatView_->scrollByPage(event.key() == Qt::Key_PageUp);
    return true;
  }
  const auto& field = inputBar_->inputTextView()->textView();
  const bool isText = !event.text().isEmpty() && event.text().front().isPrint();
  if (!isText || field->isFirstResponder()) return ViewController::keyPressed(event);
  beginWriting();
  return field->isFirstResponder() && field->keyPressed(event);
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
