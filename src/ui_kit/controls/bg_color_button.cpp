#include "ui_kit/controls/bg_color_button.h"

BGColorButton::BGColorButton(const QColor& normalColor, const QColor& clickColor)
    : normalColor_(normalColor), clickColor_(clickColor) {
  setCornerRadius(2);
  setTitleColor(Qt::white);
  setBackgroundColor(normalColor);
}

void BGColorButton::stateDidChange() {
  Button::stateDidChange();
  setBackgroundColor(isSelected() || isHighlighted() ? clickColor_ : normalColor_);
}
