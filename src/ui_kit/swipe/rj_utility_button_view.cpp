#include "ui_kit/swipe/rj_utility_button_view.h"

#include <algorithm>

namespace {

constexpr double kButtonWidth = 66;
constexpr double kMostTogether = 260;

}  // namespace

void rj_addUtilityButtonWithColor(RJUtilityButtons& buttons, const QColor& color, const QString& title) {
  const auto button = std::make_shared<Button>();
  button->setBackgroundColor(color);
  button->setTitle(title);
  button->setTitleColor(Qt::white);
  buttons.push_back(button);
}

void rj_addUtilityButtonWithColor(RJUtilityButtons& buttons, const QColor& color, const Image& icon) {
  const auto button = std::make_shared<Button>();
  button->setBackgroundColor(color);
  button->setImage(icon);
  buttons.push_back(button);
}

RJUtilityButtonView::RJUtilityButtonView(const RJUtilityButtons& buttons, const Handler& pressed)
    : buttons_(buttons) {
  setClipsToBounds(true);
  if (!buttons_.empty()) setBackgroundColor(buttons_.front()->backgroundColor());
  for (int i = 0; i < int(buttons_.size()); ++i) {
    buttons_[size_t(i)]->setTag(i);
    buttons_[size_t(i)]->addAction(ControlEvent::kTouchUpInside, [pressed, i](Control&) { pressed(i); });
    addSubview(buttons_[size_t(i)]);
  }
}

double RJUtilityButtonView::utilityButtonWidth() const {
  return std::min(kButtonWidth, kMostTogether / double(std::max<size_t>(1, buttons_.size())));
}

void RJUtilityButtonView::layoutSubviews() {
  View::layoutSubviews();
  for (size_t i = 0; i < buttons_.size(); ++i) {
    buttons_[i]->setFrame({double(i) * utilityButtonWidth(), 0, utilityButtonWidth(), height()});
  }
}
