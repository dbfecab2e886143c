#include "platform/views/scrolling/scroll_indicators.h"

#include "platform/views/motion/animation.h"
#include "platform/views/scrolling/scroll_view.h"

#include <algorithm>

namespace {

constexpr double kThickness = 2.5;
constexpr double kMargin = 3;
constexpr double kShortest = 36;
constexpr double kShortestSqueezed = 7;

// Start and length of a bar on a track, for a window on the content. Beyond the content's ends it is
// squeezed. While it fades, the content may have gone already.
std::pair<double, double> barOn(double track, double offset, double window, double content) {
  content = std::max({content, window, 1.0});
  const double length = std::max(kShortest, track * window / content);
  const double start = (track - length) * offset / std::max(content - window, 1.0);
  const double from = std::clamp(start, 0.0, track - kShortestSqueezed);
  return {
      from,
      std::clamp(start + length, from + kShortestSqueezed, std::max(track, from + kShortestSqueezed)) - from};
}

}  // namespace

void ScrollIndicators::show(ScrollView& scroll) {
  const QSizeF& content = scroll.contentSize();
  const std::array<bool, 2> isUseful{content.width() > scroll.width(), content.height() > scroll.height()};
  withoutAnimation([&] {
    for (int axis : {0, 1}) {
      if (!isWanted[axis] || !isUseful[axis]) {
        if (bars_[axis]) bars_[axis]->setHidden(true);
        continue;
      }
      auto& bar = bars_[axis];
      if (!bar) {
        bar = std::make_shared<View>();
        bar->setBackgroundColor(QColor(0, 0, 0, 90));
        bar->setCornerRadius(kThickness / 2);
        bar->setUserInteractionEnabled(false);
      }
      if (bar->superview() != &scroll) {
        scroll.addSubview(bar);
      } else if (scroll.subviews().back() != bar) {
        scroll.bringSubviewToFront(bar.get());
      }
      bar->setHidden(false);
      bar->setAlpha(1);
    }
  });
  follow(scroll);
}

void ScrollIndicators::follow(ScrollView& scroll) {
  const QRectF view = scroll.bounds();
  const QPointF offset = scroll.contentOffset();
  const QSizeF& content = scroll.contentSize();
  withoutAnimation([&] {
    if (bars_[1] && !bars_[1]->isHidden()) {
      const auto [start, length] =
          barOn(view.height() - 2 * kMargin, offset.y(), scroll.height(), content.height());
      bars_[1]->setFrame(
          {view.right() - kMargin - kThickness, view.top() + kMargin + start, kThickness, length});
    }
    if (bars_[0] && !bars_[0]->isHidden()) {
      const auto [start, length] =
          barOn(view.width() - 2 * kMargin, offset.x(), scroll.width(), content.width());
      bars_[0]->setFrame(
          {view.left() + kMargin + start, view.bottom() - kMargin - kThickness, length, kThickness});
    }
  });
}

void ScrollIndicators::fade() {
  for (const auto& bar : bars_) {
    if (!bar || bar->isHidden() || bar->alpha() == 0) continue;
    animate(
        {.duration = 0.3, .delay = 0.3}, [&] { bar->setAlpha(0); },
        [faded = std::weak_ptr(bar)](bool) {
          if (const auto bar = faded.lock(); bar && bar->alpha() == 0) bar->setHidden(true);
        });
  }
}
