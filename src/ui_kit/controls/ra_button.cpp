#include "ui_kit/controls/ra_button.h"

#include "platform/views/tree/color.h"

void RAButton::layoutSubviews() {
  Button::layoutSubviews();
  setBackgroundColor(white(isSelected() || isHighlighted() ? 0.8 : 1, 0.9));
}
