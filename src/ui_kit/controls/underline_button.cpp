#include "ui_kit/controls/underline_button.h"

#include "platform/views/text/label.h"

void UnderlineButton::setTitle(const QString& title, const Font& font, double maxWidth) {
  setFont(font);
  setTitle(title);
  setHorizontalAlignment(HorizontalAlignment::kLeft);
  setVerticalAlignment(VerticalAlignment::kTop);
  titleLabel()->setLineBreak(LineBreak::kTruncateTail);
  const double width = std::min(TextLayout::measure(title, font).width(), maxWidth);
  setFrame({frame().topLeft(), QSizeF(width + 10, font.lineHeight() + 6)});
  setShowUnderLine(true);
}

void UnderlineButton::setShowUnderLine(bool shows) {
  showUnderLine_ = shows;
  setNeedsDisplay();
}

void UnderlineButton::draw(QPainter& painter) {
  Button::draw(painter);
  if (!showUnderLine_) return;
  const QRectF label = titleLabel()->frame();
  const double y = label.bottom() - titleLabel()->font().descent() + 2;
  painter.setPen(QPen(titleLabel()->textColor(), 1));
  painter.drawLine(QPointF(label.left(), y), QPointF(label.right(), y));
}
