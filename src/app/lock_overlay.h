#pragma once

#include "ui_kit/alerts/overlay_window.h"

// The lock screen, above everything else while the user is away. Main thread.
class LockOverlay {
 public:
  static constexpr double kLevel = kWindowLevelAlert + 200;

  // Covers the screens when the pattern lock is on and somebody is signed in. Called when the program goes to
  // the background and before an automatic login shows anything.
  void validateShowLockScreen();
  // The right pattern or password was given: the lock screen slides away.
  void dismissOverWindow();
  // Nobody is signed in any more; the last one had that name.
  void takeDown(const QString& name);
  bool isOverlayWindowShow() const { return window_ != nullptr; }

 private:
  std::shared_ptr<OverlayWindow> window_;  // while it is locked
  std::weak_ptr<ViewController> screen_;
  bool isStatusBarHiddenBeforBackground_ = false;
};
