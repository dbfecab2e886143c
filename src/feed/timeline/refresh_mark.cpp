#include "feed/timeline/refresh_mark.h"

#include "platform/base/clock.h"
#include "platform/views/tree/color.h"
#include "utilities/geometry.h"
#include "utilities/theme.h"

RefreshMark::RefreshMark() : ImageView(themeImage("blue122/colleague_Load")) {
  frame::setOrigin(*this, {10, 10});
  View::setBackgroundColor(white(1, 0.9));
  setCornerRadius(width() / 2);
  View::setHidden(true);
}

void RefreshMark::setAngle(double degrees) { setTransform(QTransform().rotate(degrees)); }

void RefreshMark::follow(double pulled) {
  if (isTurning()) return;
  setHidden(pulled <= 0);
  if (pulled > 0) setAngle(320 - 320 * std::min(1.0, pulled / kPull));
}

void RefreshMark::turn(double seconds) {
  constexpr double kDegreesASecond = 180 / 0.4;
  setHidden(false);
  turning_ = Timer::repeating(1 / 60.0, [this, seconds, start = Clock::shared().uptime()] {
    const double time = Clock::shared().uptime() - start;
    setAngle(time * kDegreesASecond);
    if (time < seconds) return;
    setHidden(true);
    turning_.stop();
  });
}
