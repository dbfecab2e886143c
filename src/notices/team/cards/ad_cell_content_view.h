#pragma once

#include "platform/views/tree/color.h"
#include "platform/views/tree/view.h"

// White, and grey after a tap: a card, or one article on it.
class AdCellContentView : public View {
 public:
  AdCellContentView() { setHighlighted(false); }

  void setHighlighted(bool highlighted) {
    setBackgroundColor(highlighted ? rgb(217, 217, 217) : QColor(Qt::white));
  }
};
