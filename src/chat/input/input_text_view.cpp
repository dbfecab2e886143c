#include "chat/input/input_text_view.h"

#include "platform/views/tree/color.h"

#include <cmath>

InputTextView::InputTextView(const QRectF& frame) : textView_(std::make_shared<TextView>()) {
  setBackgroundColor(Qt::white);
  setBorder(0.5, white(0.5));
  setCornerRadius(5);
  textView_->setFont(Font::system(16));
  textView_->setTextInsets({3, 8, 3, 8});
  addSubview(textView_);
  InputTextView::setFrame(frame);
}

void InputTextView::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  textView_->setFrame({0, 3, frame.width(), std::max(0.0, frame.height() - 6)});
}

void InputTextView::setText(const QString& text) {
  const auto answers = textView_->textDelegate.lock();
  const TextRange end{static_cast<int>(textView_->text().size()), 0};
  if (!answers || !answers->shouldChangeText || !answers->shouldChangeText(*textView_, end, text)) return;
  textView_->replaceText(end, text);
}

QSizeF InputTextView::contentHeightWithText(const QString& text) const {
  const QSizeF used = textView_->usedSize(text);
  const QMarginsF& insets = textView_->textInsets();
  return {insets.left() + std::ceil(used.width()) + insets.right(),
          insets.top() + std::ceil(used.height()) + insets.bottom()};
}
