#pragma once

#include "platform/views/tree/view.h"

// Holds the cells of a table or grid and takes no touches itself: what a screen adds to the table lies above
// or below all of them.
class CellLayer final : public View {
 public:
  View* hitTest(const QPointF& point) override {
    View* found = View::hitTest(point);
    return found == this ? nullptr : found;
  }
};
