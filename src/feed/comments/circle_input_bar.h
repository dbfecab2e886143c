#pragma once

#include "chat/input/input_text_view.h"
#include "feed/comments/mention_field.h"

#include <limits>

class Button;

// The bar in which a comment is written, with buttons for emoticons and mentions. It grows upwards with its
// text, to four lines.
class CircleInputBar : public View {
 public:
  static constexpr double kHeight = 44;

  explicit CircleInputBar(const QRectF& frame);

  TextView& textView() const { return *inputTextView_->textView(); }
  MentionField& field() { return field_; }
  const std::shared_ptr<Button>& emotionButton() const { return emotionButton_; }
  const std::shared_ptr<Button>& atButton() const { return atButton_; }

  // The longest text that the screen lets stand.
  int maxLen = std::numeric_limits<int>::max();

  // After every edit by the user: no more people can be mentioned than fit.
  void updateAtButton();
  // The button then offers the keyboard.
  void setEmoticonIsShow(bool isShown);
  void resizeAndScroll();

 private:
  std::shared_ptr<InputTextView> inputTextView_;
  MentionField field_;
  std::shared_ptr<Button> emotionButton_, atButton_;
};
