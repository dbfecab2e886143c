#include "chat/screen/rows/content_label.h"

ContentLabel::ContentLabel(const QString& text, bool isTitle) : isTitle(isTitle) {
  constexpr QSizeF kRoom(290, 999);
  setNumberOfLines(0);
  setLineBreak(LineBreak::kWordWrap);
  setFont(isTitle ? Font::boldSystem(16) : Font::system(14));
  if (isTitle) setTextColor(QColor(0, 150, 255));
  setText(text);
  setFrame({0, 0, kRoom.width(), std::min(kRoom.height(), sizeThatFits(kRoom).height())});
}

std::shared_ptr<ContentLabel> ContentLabel::contentLabelWithTitle(const QString& text, List& addToArray) {
  return addToArray.emplace_back(std::make_shared<ContentLabel>(text, false));
}

std::shared_ptr<ContentLabel> ContentLabel::titleLabelWithTitle(const QString& text, List& addToArray) {
  return addToArray.emplace_back(std::make_shared<ContentLabel>(text, true));
}
