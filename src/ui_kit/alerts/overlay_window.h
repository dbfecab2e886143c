#pragma once

#include "platform/views/tree/window.h"

// The window of an alert, a sheet, a menu or the progress display: it lies above the screens and is offered
// the keys while it is open; whoever was writing below goes on afterwards. When it goes, they return to the
// overlay that was open before, however the overlays between have come and gone, and in the end to the
// screens' own window.
class OverlayWindow : public Window {
 public:
  OverlayWindow() { isBarrier = true; }

  // Hears of Return and Esc that no editor in this window has taken; true keeps them from the screens.
  std::function<bool(const QKeyEvent&)> keyHandler;

  void open(double level);
  // Behind the screens from now on, where it may still fade.
  void park();
  // In front until it has faded, but what is typed meanwhile is meant for what it uncovers.
  void leave();

  bool keyPressed(const QKeyEvent& event) override;

 private:
  void passKeysOn();
};
