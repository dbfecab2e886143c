#pragma once

#include "chat/input/input_text_view.h"
#include "chat/input/mention_tracker.h"

#include <QStringList>

class Button;
class Person;
class RecordView;

// The bar below a chat in which a message is written. Its screen places it, lets it grow with the text, and
// acts for its buttons and for the touches on the record button, which come to it up the responder chain.
//
// It knows which parts of the text mention somebody. The screen passes every edit by it before it happens, so
// that these ranges stay true and a mention goes as a whole.
class InputBar : public View {
 public:
  enum Mode { kText = 0, kVoice = 1 };

  explicit InputBar(const QRectF& frame);

  // 54 on very long screens, else 44; with one line of text.
  static double restingHeight();

  const std::shared_ptr<InputTextView>& inputTextView() const { return inputTextView_; }
  const std::shared_ptr<Button>& emotionButton() const { return emotionButton_; }
  const std::shared_ptr<Button>& voiceButton() const { return voiceButton_; }
  const std::shared_ptr<Button>& moreButton() const { return moreButton_; }
  const std::shared_ptr<RecordView>& recordButton() const { return recordButton_; }
  // And the emoticon button: not every chat takes these two.
  void addVoiceButton();

  // With the voice the record button stands in the field's place, and the bar has its resting height; text,
  // mentions and caret stay. The upper edge doesn't move.
  Mode mode() const { return mode_; }
  void changeToMode(Mode mode);
  void changeMode() { changeToMode(mode_ == kText ? kVoice : kText); }
  void recordButtonPressDown();
  void recordButtonPressUp();

  // Writes mentions at the end of the text; null stands for everyone.
  void addAtPersons(const QList<const Person*>& persons);
  // Mentions of these that have come back as text, from a draft, by undoing or by pasting, are mentions
  // again.
  void findMentions(const QList<Person*>& persons);
  // The user is about to make this edit. No: it cuts into mentions, and the bar has made it, with them as a
  // whole.
  bool mayChangeText(TextRange range, const QString& text);
  // An edit by the program, which the user can undo like any other. The caret stands behind the new text.
  void replaceText(TextRange range, const QString& text);
  // A new text without mentions; the one before can't be had back.
  void setText(const QString& text);
  void cutText(int length);  // until the user undoes what made it too long

  // What is sent: the text with a space for each mention, and an item for each, "3,42": at position 3 stands
  // person 42; 0 is everyone.
  QString realContent() const;
  QStringList atInfos() const;
  void clearInputBar() { setText({}); }

  void setFrame(const QRectF& frame) override;

 private:
  std::shared_ptr<InputTextView> inputTextView_;
  std::shared_ptr<Button> voiceButton_, emotionButton_, moreButton_;
  std::shared_ptr<RecordView> recordButton_;
  std::shared_ptr<View> bottomSeparator_;
  MentionTracker mentions_{" "};
  Mode mode_ = kText;
  double textModeHeight_ = 0;
};
