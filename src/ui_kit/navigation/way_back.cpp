#include "ui_kit/navigation/way_back.h"

#include "platform/base/timer.h"
#include "platform/views/controllers/navigation_controller.h"
#include "ui_kit/navigation/sb_navigation_controller.h"

void way_back::popTo(ViewController& screen) {
  if (auto* stack = screen.navigationController()) stack->popToViewController(ref(&screen), true);
}

void way_back::pop(ViewController& screen, int count) {
  auto* stack = screen.navigationController();
  if (!stack || stack->topViewController().get() != &screen) return;
  const auto screens = stack->viewControllers();
  if (count > 1 && std::ssize(screens) > count) {
    stack->popToViewController(screens[screens.size() - 1 - count], true);
  } else {
    stack->popViewControllerAnimated(true);
  }
}

void way_back::popLater(ViewController& screen, double seconds, int count) {
  runAfter(seconds, [meant = weak(&screen), count] {
    if (const auto screen = meant.lock()) pop(*screen, count);
  });
}

void way_back::setCanDrag(ViewController& screen, bool can) {
  if (auto* stack = dynamic_cast<SBNavigationController*>(screen.navigationController()))
    stack->resetCanDragBack(can);
}
