#pragma once

#include "platform/views/bars/bar_look.h"
#include "platform/views/bars/status_bar.h"

class NavigationController;

// The bars of the stack on which a photo browser was pushed: dark and translucent while it shows, and as they
// were before afterwards. Main thread.
class BorrowedBars {
 public:
  void borrow(NavigationController& stack);
  void giveBack();
  // Null while there are none.
  std::shared_ptr<NavigationController> stack() const { return stack_.lock(); }

 private:
  std::weak_ptr<NavigationController> stack_;
  BarLook look_;
  StatusBar::Style statusBarStyle_ = StatusBar::Style::kLight;
};
