#include "ui_kit/web/way_to_refused.h"

#include "platform/device/web/web_view.h"

namespace {

constexpr double kDoubleClickSeconds = 0.5, kReturnSeconds = 10;

}  // namespace

bool WayToRefused::leadsBack(WebView& page) {
  if (return_.isRunning()) return true;
  if (!page.hasRefused() || latestTry_.isRunning()) return false;
  page.returnToRefused();
  return_ = Timer::once(kReturnSeconds, [] {});
  latestTry_ = Timer::once(2 * kReturnSeconds, [] {});
  return true;
}

void WayToRefused::didEndLoad() {
  if (return_.isRunning()) return_ = Timer::once(kDoubleClickSeconds, [] {});
}
