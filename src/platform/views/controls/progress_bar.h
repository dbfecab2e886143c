#pragma once

#include "platform/views/tree/view.h"

// A line that fills from 0 to 1.
class ProgressBar : public View {
 public:
  explicit ProgressBar(const QRectF& frame);

  double progress() const { return progress_; }
  void setProgress(double progress, bool animated = false, double duration = 0.3);
  void setColors(const QColor& done, const QColor& rest);

  QSizeF sizeThatFits(const QSizeF& size) const override { return {size.width(), 3}; }
  void draw(QPainter& painter) override;

 private:
  double progress_ = 0;
  double shownProgress_ = 0;
  QColor doneColor_, restColor_;
};
