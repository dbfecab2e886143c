#include "ui_kit/web/page_progress_bar.h"

#include "platform/views/motion/animation.h"
#include "platform/views/tree/color.h"

PageProgressBar::PageProgressBar(double top, double width) : ProgressBar(QRectF(0, top, width, 4)) {
  setColors(rgb(255, 164, 56), Qt::transparent);
  setUserInteractionEnabled(false);
}

void PageProgressBar::advanceTo(double to) {
  fading_.stop();
  if (to < progress()) setProgress(0);  // the next page
  setAlpha(1);
  setProgress(to, true);
  if (to >= kEnded) fading_ = Timer::once(0.4, [this] { animate({0.25}, [this] { setAlpha(0); }); });
}
