#pragma once

#include "platform/views/editing/text_view.h"

// The framed field of the bars in which people write. It tells how high a text would stand in it; whoever
// shows it lets it grow.
class InputTextView : public View {
 public:
  explicit InputTextView(const QRectF& frame = {});

  // The editor itself; its delegate decides every edit.
  const std::shared_ptr<TextView>& textView() const { return textView_; }
  void setDelegate(std::weak_ptr<TextViewDelegate> delegate) {
    textView_->textDelegate = std::move(delegate);
  }

  // Appends, when the delegate is there and allows it; nothing is ever replaced.
  void setText(const QString& text);
  // As wide and high as the text would be in this field, the editor's insets included.
  QSizeF contentHeightWithText(const QString& text) const;

  // Takes the height of its lines, four at most; more of them scroll. Answers by how much it has grown.
  double fitToText();

  void setFrame(const QRectF& frame) override;
  bool resignFirstResponder() override { return textView_->resignFirstResponder(); }

 private:
  std::shared_ptr<TextView> textView_;
};
