#include "app/lock_overlay.h"

#include "api/router.h"
#include "api/shell.h"
#include "platform/base/notification_center.h"
#include "platform/base/timer.h"
#include "platform/views/bars/status_bar.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/motion/animation.h"
#include "platform/views/tree/application_notices.h"
#include "settings/lock/pattern_lock.h"
#include "settings/lock/unlock_signal_pass_controller.h"
#include "utilities/data_util.h"

namespace {

constexpr double kSlide = 0.3;
constexpr double kLeaving = 0.5;

void close(const std::shared_ptr<OverlayWindow>& window) {
  window->park();
  window->setHidden(true);
}

}  // namespace

void LockOverlay::validateShowLockScreen() {
  if (window_) return;
  if (DataUtil::getOpenGesturesPassword() != "on" || !Shell::shared()->navigationController()) return;
  isStatusBarHiddenBeforBackground_ = StatusBar::shared().isHidden();
  StatusBar::shared().setHidden(true);
  window_ = std::make_shared<OverlayWindow>();
  const auto screen = router::lockScreen.make();
  screen_ = screen;
  window_->setRootViewController(NavigationController::withRoot(screen));
  window_->open(kLevel);
}

void LockOverlay::dismissOverWindow() {
  if (!window_) return;
  StatusBar::shared().setHidden(isStatusBarHiddenBeforBackground_);
  const auto window = std::exchange(window_, nullptr);
  window->leave();
  const auto& screen = window->rootViewController()->view();
  animate(
      {kSlide}, [&] { screen->setFrame(screen->frame().translated(0, window->height())); },
      [window](bool) { close(window); });
  postNotification(kApplicationDidComeToFrontNotification);
}

void LockOverlay::takeDown(const QString& name) {
  if (!window_) return;
  const auto screen = std::dynamic_pointer_cast<UnlockSignalPassController>(screen_.lock());
  if (screen && screen->needResetKeepPassword) pattern_lock::resetKeepPassword(name);
  // Alerts and sheets that lay below it take a moment to leave; until then it still covers them.
  const auto window = std::exchange(window_, nullptr);
  window->endEditing();
  runAfter(kLeaving, [window] { close(window); });
  StatusBar::shared().setHidden(false, true);
}
