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

double InputTextView::fitToText() {
  constexpr int kMostLines = 4;
  const double line = textView_->font().lineHeight();
  const int lines = std::max(1, static_cast<int>(textView_->usedSize().height() / line + 0.5));
  const double growth = (lines == 1 ? line + 12 : 6 + line * std::min(lines, kMostLines)) - height();
  setFrame(frame().adjusted(0, 0, 0, growth));
  // All lines are in view, and stay where they are, until there are too many.
  textView_->setScrollEnabled(lines > kMostLines);
  if (lines <= kMostLines) {
    textView_->setContentOffset({0, lines == 1 ? 4.0 : 8.0});
  } else if (textView_->selection().location == textView_->text().size()) {
    textView_->setContentOffset({0, 8 + line * (lines - kMostLines)});
  }
  return std::abs(growth) < 0.01 ? 0 : growth;
}
