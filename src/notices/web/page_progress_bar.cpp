#include "notices/web/page_progress_bar.h"

#include "platform/views/motion/animation.h"

PageProgressBar::PageProgressBar(double top, double width, const QColor& color)
    : ProgressBar(QRectF(0, top, width, 4)) {
  setColors(color, Qt::transparent);
  setUserInteractionEnabled(false);
}

void PageProgressBar::advanceTo(double to) {
  fading_.stop();
  if (to < progress()) setProgress(0);  // the next page
  setAlpha(1);
  setProgress(to, true);
  if (to >= kEnded) fading_ = Timer::once(0.4, [this] { animate({0.25}, [this] { setAlpha(0); }); });
}
