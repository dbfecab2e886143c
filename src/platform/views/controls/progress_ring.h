#pragma once

#include "platform/views/tree/view.h"

// How far something has come, as a white ring on a dark track: for on top of pictures. It takes no touches.
class ProgressRing : public View {
 public:
  explicit ProgressRing(const QRectF& frame);

  double progress() const { return progress_; }  // 0 to 1
  void setProgress(double progress, bool animated = false);
  void draw(QPainter& painter) override;

 private:
  double progress_ = 0;
  double shownProgress_ = 0;
};
