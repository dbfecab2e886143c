#pragma once

#include "platform/views/tree/view.h"

// A drop between two points that gets thinner as they part, and breaks. It covers the screen and takes no
// touches.
class SlimeView : public View {
 public:
  static constexpr double kBreakingLength = 55;

  SlimeView();

  // Draws the drop; false when it is longer than it can be, and then nothing is drawn.
  bool stretch(const QPointF& start, const QPointF& end);
  void hide();
  const QPointF& startPoint() const { return start_; }

  void draw(QPainter& painter) override;

 private:
  QPointF start_, end_;
  bool isDrawn_ = false;
};
