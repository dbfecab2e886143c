#include "chat/screen/chat_writing.h"

#include "api/accountx.h"
#include "api/router.h"
#include "chat/input/input_bar.h"
#include "chat/input/select_at_member_view_controller.h"
#include "chat/input/voice/voice_recording.h"
#include "chat/screen/chat_view_controller.h"
#include "chat/screen/rows/chat_table_view_cell.h"
#include "chat/screen/sending/message_sender.h"
#include "chat/screen/sending/picture_sources.h"
#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "platform/views/controls/button.h"
#include "platform/views/editing/clipboard.h"
#include "platform/views/editing/edit_menu.h"
#include "platform/views/editing/keyboard.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/window_stack.h"
#include "store/account/account_store.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/receiving/catching_up.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/emoticon_manager.h"
#include "utilities/geometry.h"
#include "utilities/text.h"
#include "utilities/views.h"

#include <QHash>
#include <QKeyEvent>

namespace {

constexpr int kMostText = 2048;

// On their way to the store, by conversation. One gives up when it has gone from here. Main thread.
QHash<ObjectId, std::shared_ptr<const QString>>& draftsUnderWay() {
  static QHash<ObjectId, std::shared_ptr<const QString>> drafts;
  return drafts;
}

QString draftOf(const BaseChat& chat) {
  const auto underWay = draftsUnderWay().value(chat.objectID());
  return underWay ? *underWay : chat.inputContent();
}

StoredValue draftValue(const QString& text) { return text.isEmpty() ? StoredValue() : StoredValue(text); }

void keepDraft(BaseChat& chat, const QString& text, SaveContext& save) {
  chat.setValueForKey("inputContent", draftValue(text));
  // Only the list leads back to a new chat of several persons.
  if (text.isEmpty() || chat.recentChat() || chat.kind() != kRecentGroupChat) return;
  RecentChat::createWithoutMessage(&chat, save);
}

}  // namespace

ChatWriting::ChatWriting(ChatViewController& screen, Parts parts)
    : screen_(screen), parts_(std::move(parts)), inputBar_(screen.inputBar()) {}

std::shared_ptr<ChatWriting> ChatWriting::inScreen(ChatViewController& screen, Parts parts) {
  const std::shared_ptr<ChatWriting> made(new ChatWriting(screen, std::move(parts)));
  made->answerBar();
  made->loadPanels();
  made->resizeAndScroll();
  return made;
}

View* ChatWriting::view() const { return screen_.view().get(); }

void ChatWriting::answerBar() {
  constexpr auto kTap = ControlEvent::kTouchUpInside;
  inputBar_->voiceButton()->addAction(kTap, [this](Control&) { textAndAudioExchange(); });
  inputBar_->emotionButton()->addAction(kTap, [this](Control&) { togglePanel(InputPanels::kEmoticons); });
  inputBar_->moreButton()->addAction(kTap, [this](Control&) { togglePanel(InputPanels::kMore); });

  textAnswers_.shouldChangeText = [this](TextView& view, TextRange range, const QString& replacement) {
    return shouldChangeText(view, range, replacement);
  };
  textAnswers_.didChange = [this](TextView&) { textDidChange(); };
  textAnswers_.didChangeHeight = [this](TextView&) { resizeAndScroll(); };
  inputBar_->inputTextView()->textView()->lookDidChange = [this] {
    saveDraftSoon();
    const bool isWriting = inputBar_->inputTextView()->textView()->isComposing();
    if (isWriting && inputBar_->mode() == InputBar::kVoice && !recording_->isRecording()) beginWriting();
  };
  inputBar_->inputTextView()->setDelegate(delegateOf(this, &ChatWriting::textAnswers_));

  recording_ = VoiceRecording::withBar(screen_, *inputBar_);
  recording_->willRecord = [this] {
    parts_.willRecord();
    chatViewPressed();
  };
  recording_->didRecord = [this](const QString& path, int duration, quint32 id) {
    parts_.sender->sendAudio(path, duration, id);
  };
}

void ChatWriting::loadPanels() {
  panels_ = std::make_shared<InputPanels>(*view());
  panels_->emoticons.didTouchEmotionListView = [this](const QString& token) {
    InputTextView& field = *inputBar_->inputTextView();
    if (field.textView()->text().size() + token.size() <= kMostText) field.setText(token);
  };
  panels_->emoticons.emoticonViewDeleteButtonPressed = [this] { deleteLast(); };
  panels_->emoticons.emoticonViewSendButtonPressed = [this] { sendIfWritten(); };
  panels_->customEmoticons.didSendDefineEmotionPath = [this](const QString& path, quint32 fileId) {
    outgoing_pictures::sendEmoticon(parts_.sender, path, fileId);
  };
  panels_->customEmoticons.defineEmotionManageButtonPressed = [] { router::manageEmoticons(); };
  panels_->photoPressed = [this] { parts_.pictures->pickAnImageFromLibrary(); };
  panels_->takePhotoPressed = [this] { parts_.pictures->takeAnImage(); };
  panels_->filePressed = [this] { router::chooseFileForChat(ref(&screen_)); };
  panels_->tuyaPressed = [this] { parts_.pictures->openDoodleBoard(); };
}

// The field and its bar.

void ChatWriting::resizeAndScroll() {
  if (inputBar_->mode() != InputBar::kText) return;
  const double growth = inputBar_->inputTextView()->fitToText();
  if (growth == 0) return;
  const QRectF bar = inputBar_->frame();
  inputBar_->setFrame(bar.adjusted(0, -growth, 0, 0));
  parts_.barDidMove();
}

void ChatWriting::moveInputBar(double bottom) {
  parts_.pictures->removeTipView();  // it stands on the bar
  frame::setMaxY(*inputBar_, bottom);
  parts_.barDidMove();
}

// Typing.

// Return sends; with Shift it breaks the line. An "@" asks who is meant, where there are several.
bool ChatWriting::shouldChangeText(TextView& view, TextRange range, const QString& replacement) {
  // Behind the record button the text isn't seen: what is typed brings it back, and nothing else changes or
  // sends it.
  if (inputBar_->mode() == InputBar::kVoice) {
    if (recording_->isRecording() || replacement.isEmpty() || view.isReturnPressed()) return false;
    beginWriting();
  }
  if (replacement == "\n" && view.isReturnPressed()) {
    sendIfWritten();
    return false;
  }
  if (replacement == "@" && !view.isUndoing() && range.length <= 1 &&
      screen_.type() != ChatViewController::kSingleChat) {
    chooseMention(range);
    return false;
  }
  // Beside the open panel Backspace takes an emoticon as a whole, like the panel's own key.
  const TextRange whole = EmoticonManager::withWholeEmoticon(range, view.text());
  if (replacement.isEmpty() && !view.isUndoing() && panels_->shown() == InputPanels::kEmoticons &&
      whole != range) {
    inputBar_->replaceText(whole, {});
    return false;
  }
  if (inputBar_->mayChangeText(range, replacement)) return true;
  textDidChange();
  return false;
}

void ChatWriting::deleteLast() {
  const QString& text = inputBar_->inputTextView()->textView()->text();
  const int length = EmoticonManager::lengthToDeleteBackwards(text);
  if (length > 0) inputBar_->replaceText({static_cast<int>(text.size()) - length, length}, {});
}

void ChatWriting::textDidChange() {
  cutText();
  const TextView& view = *inputBar_->inputTextView()->textView();
  if (view.isUndoing() || view.isPasting()) findMentions();
}

void ChatWriting::sendIfWritten() {
  if (inputBar_->inputTextView()->textView()->text().isEmpty()) return;
  draftsUnderWay().remove(screen_.singleOrGroupChat()->objectID());  // it would come back after the message
  const OutgoingMessage typed{
      .text = inputBar_->realContent(), .atInfos = inputBar_->atInfos().join('|'), .isTyped = true};
  if (parts_.sender->validateFirbid(typed)) inputBar_->clearInputBar();
  saveDraftSoon();
}

void ChatWriting::mention(const Person* person) {
  if (inputBar_->mode() != InputBar::kText) return;
  if (person) inputBar_->addAtPersons({person});
  beginWriting();
}

void ChatWriting::cutText() {
  const QString& text = inputBar_->inputTextView()->textView()->text();
  if (text.size() <= kMostText) return;
  inputBar_->cutText(int(text::beginning(text, kMostText).size()));
  // Only the last lines are in view: nobody would see that the end is missing.
  HPProgressHUD::showErrorWithStatus(QString("已超过%1个字符上限！").arg(kMostText), 2);
}

void ChatWriting::chooseMention(TextRange range) {
  const auto picker = SelectAtMemberViewController::withGroupOrPublicGroup(
      screen_.singleOrGroupChat(),
      [weak = weak_from_this(), range](const Person* person, bool isEveryone, const QString& typed) {
        const auto self = weak.lock();
        if (!self) return;
        if (person || isEveryone) {
          self->inputBar_->addAtPersons({person});
        } else {
          self->inputBar_->replaceText(range, "@" + typed);
          self->cutText();
        }
        self->inputBar_->inputTextView()->textView()->becomeFirstResponder();
      });
  if (screen_.type() == ChatViewController::kGroupChat && !screen_.customGroup())
    picker->setTitle("选择成员");
  screen_.presentViewController(SBNavigationController::withRoot(picker), true);
}

// Keyboard and panel: one of them at most takes room below the bar.

void ChatWriting::screenWillAppear() {
  observations_.clear();
  observations_.push_back(observe(kApplicationWillResignActiveNotification, [this](const Notification&) {
    recording_->stopRecord();
    saveDraft();
  }));
  const auto top = [this](const Notification& notice) {
    return std::min(view()->height(), view()->fromScreen(keyboard::frame(notice).topLeft()).y());
  };
  observations_.push_back(observe(keyboard::kWillShow,
                                  [this, top](const Notification& notice) { keybordWillShow(top(notice)); }));
  observations_.push_back(observe(keyboard::kWillHide,
                                  [this, top](const Notification& notice) { keybordWillHide(top(notice)); }));
  // The menu of a message has taken the caret. It may have made room for the next one.
  observations_.push_back(observe(EditMenu::kDidHide, [this](const Notification&) {
    runOnMain([self = weak_from_this()] {
      if (const auto kept = self.lock()) kept->menuDidHide();
    });
  }));
  showDraft();
}

void ChatWriting::screenWillDisappear() {
  observations_.clear();
  view()->endEditing();
  isKeyboardShow_ = false;
  recording_->stopAndDeleteRecord();
  panels_->hide();
  moveInputBar(view()->height());
  saveDraft();
}

// A desktop's keyboard lies elsewhere: then the caret may stay while the panel is open or messages are read.
void ChatWriting::keybordWillShow(double top) {
  isKeyboardShow_ = top < view()->height();
  views::mimicKeyboardAnimations([this, top] {
    panels_->hide();
    moveInputBar(top);
  });
}

void ChatWriting::keybordWillHide(double top) {
  isKeyboardShow_ = false;
  if (panels_->shown() != InputPanels::kNone) return;  // the panel places the bar
  views::mimicKeyboardAnimations([this, top] { moveInputBar(top); });
}

void ChatWriting::togglePanel(InputPanels::Panel panel) {
  if (panels_->shown() == panel) {
    chatViewPressed();
    return beginWriting();
  }
  views::mimicKeyboardAnimations([this, panel] {
    if (panel == InputPanels::kEmoticons) inputBar_->changeToMode(InputBar::kText);
    moveInputBar(panels_->show(panel));
  });
  if (isKeyboardShow_) inputBar_->inputTextView()->resignFirstResponder();
  if (panel == InputPanels::kMore) parts_.pictures->checkLatestAssetAndShow(inputBar_);
}

void ChatWriting::beginWriting() {
  if (inputBar_->mode() == InputBar::kVoice) textAndAudioExchange();
  takeCaret();
}

// Also behind the record button: an input method needs it before the first key.
void ChatWriting::takeCaret() { inputBar_->inputTextView()->textView()->becomeFirstResponder(); }

void ChatWriting::textAndAudioExchange() {
  views::mimicKeyboardAnimations([this] {
    panels_->hide();
    inputBar_->changeMode();
    moveInputBar(view()->height());
  });
  if (inputBar_->mode() != InputBar::kText) return;
  resizeAndScroll();
  if (Phone::shared().keyboardHeight == 0) beginWriting();
}

void ChatWriting::chatViewPressed() {
  if (isKeyboardShow_) {
    view()->endEditing();
  } else if (panels_->shown() != InputPanels::kNone) {
    views::mimicKeyboardAnimations([this] {
      panels_->hide();
      moveInputBar(view()->height());
    });
  }
}

bool ChatWriting::mayTap() {
  if (!isInputBoardShow()) return !recording_->isRecording();
  chatViewPressed();
  return false;
}

void ChatWriting::menuDidHide() {
  const bool isOver = !EditMenu::shared().isVisible() && Phone::shared().keyboardHeight == 0;
  const auto first = WindowStack::shared().firstResponder();
  if (isOver && dynamic_cast<ChatTableViewCell*>(first.get())) takeCaret();
}

bool ChatWriting::keyPressed(const QKeyEvent& event) {
  if (recording_->isRecording()) {
    if (event.key() == Qt::Key_Escape) recording_->stopAndDeleteRecord();
    return true;
  }
  if (event.key() == Qt::Key_Escape && panels_->shown() != InputPanels::kNone) {
    chatViewPressed();
    return true;
  }
  const auto& field = inputBar_->inputTextView()->textView();
  const bool isLetter = !event.text().isEmpty() && event.text().front().isPrint();
  const bool isText = isLetter || clipboard::isPasteKey(event);
  if (!isText || field->isFirstResponder()) return false;
  beginWriting();
  return field->isFirstResponder() && field->keyPressed(event);
}

// Drafts.

void ChatWriting::findMentions() {
  const QString& text = inputBar_->inputTextView()->textView()->text();
  if (screen_.type() == ChatViewController::kSingleChat || !text.contains('@')) return;
  // A group may have thousands of members.
  QList<Person*> persons = screen_.singleOrGroupChat()->partners();
  if (Person* own = Accountx::currentAccount()->person()) persons.append(own);
  inputBar_->findMentions(persons);
}

// What stands in the field is never given up for less.
void ChatWriting::showDraft() {
  const QString draft = draftOf(*screen_.singleOrGroupChat());
  if (draft.isEmpty() || draft == inputBar_->inputTextView()->textView()->text()) return;
  inputBar_->setText(draft);
  findMentions();
}

// The program may end at any moment, and not only by way of the screens.
void ChatWriting::saveDraftSoon() {
  constexpr double kSoon = 1;
  if (savingDraft_.isRunning()) return;
  savingDraft_ = Timer::once(kSoon, [this] {
    const QString& text = inputBar_->inputTextView()->textView()->text();
    if (text != draftOf(*screen_.singleOrGroupChat())) saveDraft();
  });
}

void ChatWriting::saveDraft() {
  savingDraft_.stop();
  const BaseChat* const chat = screen_.singleOrGroupChat();
  const QString text = inputBar_->inputTextView()->textView()->text();
  // A chat whose history was cleared has left the list, and its draft with it.
  const bool isFindable = text.isEmpty() || chat->recentChat();
  if (chat->isGone() || (isFindable && text == draftOf(*chat))) return;
  const auto draft = std::make_shared<const QString>(text);
  const ObjectId id = chat->objectID();
  draftsUnderWay()[id] = draft;
  const auto keep = [id, draft = std::weak_ptr(draft)](SaveContext& save) {
    const auto text = draft.lock();
    if (auto* chat = text ? save.object<BaseChat>(id) : nullptr) keepDraft(*chat, *text, save);
  };
  const auto didKeep = [id, draft = std::weak_ptr(draft)](const SaveResult&) {
    if (draftsUnderWay().value(id) == draft.lock()) draftsUnderWay().remove(id);
  };
  accountStore().showAndSaveLater({{chat, "inputContent", draftValue(text)}}, keep,
                                  [keep, didKeep](const SaveResult& result) {
                                    // The screen may have gone, and with it the only other copy.
                                    if (result.isFailure()) return catching_up::saveLater(keep, didKeep);
                                    didKeep(result);
                                  });
}
