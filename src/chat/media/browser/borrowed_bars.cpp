#include "chat/media/browser/borrowed_bars.h"

#include "platform/views/bars/navigation_bar.h"
#include "platform/views/controllers/navigation_controller.h"

void BorrowedBars::borrow(NavigationController& stack) {
  if (!stack_.expired()) return;
  stack_ = weak(&stack);
  statusBarStyle_ = StatusBar::shared().style();
  StatusBar::shared().setStyle(StatusBar::Style::kLight);
  BarLook look = look_ = stack.navigationBar()->look();
  look.background = white(0.1, 0.75);
  look.backgroundImage = {};
  look.tint = look.titleColor = Qt::white;
  look.showsLine = false;
  stack.navigationBar()->setLook(look);
  stack.setNavigationBarHidden(false, false);
}

void BorrowedBars::giveBack() {
  const auto stack = stack_.lock();
  if (!stack) return;
  stack->navigationBar()->setLook(look_);
  StatusBar::shared().setStyle(statusBarStyle_);
  stack_.reset();
}
