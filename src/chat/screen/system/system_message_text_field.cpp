#include "chat/screen/system/system_message_text_field.h"

#include "platform/views/text/label.h"

SystemMessageTextField::SystemMessageTextField(const QRectF& frame, double leftViewWidth)
    : View(frame), leftView(addLabel(0, leftViewWidth)), rightView(addLabel(leftViewWidth + 5, width())) {
  rightView->setNumberOfLines(0);
}

void SystemMessageTextField::setValue(const QString& value) {
  rightView->setText(value);
  const double width = rightView->width(), line = leftView->height();
  const double all = std::max(height(), std::ceil(rightView->sizeThatFits({width, 1e6}).height()));
  setFrame({frame().topLeft(), QSizeF(this->width(), all)});
  leftView->setFrame({0, (all - line) / 2, leftView->width(), line});
  rightView->setFrame({rightView->frame().x(), 0, width, all});
}

std::shared_ptr<Label> SystemMessageTextField::addLabel(double left, double right) {
  const Font font = Font::system(16);
  const auto label = std::make_shared<Label>(
      QRectF(left, (height() - font.lineHeight()) / 2, right - left, font.lineHeight()));
  label->setFont(font);
  addSubview(label);
  return label;
}
