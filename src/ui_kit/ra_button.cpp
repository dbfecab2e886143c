#include "ui_kit/ra_button.h"

#include "platform/views/color.h"

void RAButton::layoutSubviews() {
  Button::layoutSubviews();
  setBackgroundColor(white(isSelected() || isHighlighted() ? 0.8 : 1, 0.9));
}
