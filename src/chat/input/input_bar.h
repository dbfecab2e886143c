#pragma once

#include "chat/input/input_text_view.h"
#include "chat/input/mention_tracker.h"

#include <QStringList>

class Button;
class Person;

// The bar below a chat in which a message is written. Its screen places it, lets it grow with the text, and
// acts for its buttons.
//
// It knows which parts of the text mention somebody. The screen passes every edit by it before it happens, so
// that these ranges stay true and a mention goes as a whole.
class InputBar : public View {
 public:
  explicit InputBar(const QRectF& frame);

  // 54 on very long screens, else 44; with one line of text.
  static double restingHeight();

  const std::shared_ptr<InputTextView>& inputTextView() const { return inputTextView_; }
  const std::shared_ptr<Button>& emotionButton() const { return emotionButton_; }
  // Not every chat takes emoticons.
  void addEmotionButton();

  // Writes mentions at the end of the text; null stands for everyone.
  void addAtPersons(const QList<const Person*>& persons);
  // The user is about to make this edit. No: it cuts into mentions, and the bar has made it, with them as a
  // whole.
  bool mayChangeText(TextRange range, const QString& text);
  // An edit by the program, which the user can undo like any other. The caret stands behind the new text.
  void replaceText(TextRange range, const QString& text);
  // A new text without mentions; the one before can't be had back.
  void setText(const QString& text);
  void cutText(int length);  // for good, too

  // What is sent: the text with a space for each mention, and an item for each, "3,42": at position 3 stands
  // person 42; 0 is everyone.
  QString realContent() const;
  QStringList atInfos() const;
  void clearInputBar() { setText({}); }

  void setFrame(const QRectF& frame) override;

 private:
  std::shared_ptr<InputTextView> inputTextView_;
  std::shared_ptr<Button> emotionButton_;
  std::shared_ptr<View> bottomSeparator_;
  MentionTracker mentions_{" "};
};
