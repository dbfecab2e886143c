#include "ui_kit/controls/round_button.h"

#include "utilities/theme.h"

namespace {

// Halfway to white.
QColor pale(const QColor& color) {
  const auto mix = [](int part) { return part + (255 - part) * 55 / 100; };
  return {mix(color.red()), mix(color.green()), mix(color.blue())};
}

Image ground(const QColor& color) {
  const double round = RoundButton::kHeight / 2;
  return Image::solid(color, {2 * round + 1, 2 * round}, round);
}

}  // namespace

RoundButton::RoundButton(const QString& title) {
  setTitle(title);
  setFont(Font::boldSystem(17));
  setTitleColor(Qt::white);
  showTheme();
}

void RoundButton::showTheme() {
  const QColor color = ThemeManager::themeButtonColor();
  setBackgroundImage(ground(color));
  setBackgroundImage(ground(ThemeManager::themeButtonColorHighlight()), kHighlighted);
  setBackgroundImage(ground(pale(color)), kDisabled);
}
