#include "chat/input/more/more_input_button.h"

#include "platform/views/text/label.h"
#include "utilities/theme.h"

MoreInputButton::MoreInputButton(const QRectF& frame) : Button(frame) {
  setFont(Font::system(14));
  titleLabel()->setAlignment(TextAlignment::kCenter);
  setTitleColor(Qt::black);
  setTitleColor(ThemeManager::themeTextColor(), kHighlighted);
}

QRectF MoreInputButton::imageRect(const QRectF& content) const {
  return {content.width() / 2 - 17, content.height() / 2 - 24, 35, 35};
}

QRectF MoreInputButton::titleRect(const QRectF& content) const {
  return {content.x(), content.height() / 2 + 10, content.width(), 15};
}
