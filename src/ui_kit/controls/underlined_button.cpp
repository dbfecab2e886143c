#include "ui_kit/controls/underlined_button.h"

#include "platform/views/tree/color.h"

std::shared_ptr<UnderlinedButton> UnderlinedButton::buttonWithTitle(
    const QString& title, std::vector<std::shared_ptr<Button>>& array, Action link) {
  const Font font = Font::boldSystem(16);
  auto button =
      std::make_shared<UnderlinedButton>(QRectF(0, 0, TextLayout::measure(title, font).width(), 20));
  button->setFont(font);
  button->setTitle(title);
  button->setTitleColor(rgb(0, 150, 255));
  button->setHorizontalAlignment(HorizontalAlignment::kLeft);
  button->setShowsGlow(true);
  button->addAction(ControlEvent::kTouchUpInside, std::move(link));
  array.push_back(button);
  return button;
}
