#include "api/router.h"

#include "api/shell.h"
#include "api/singleton_object.h"
#include "platform/views/controllers/navigation_controller.h"

void router::push(const std::shared_ptr<ViewController>& screen, bool animated) {
  const auto shown = SingletonObject::getCurrentController();
  NavigationController* stack = shown ? shown->navigationController() : nullptr;
  const auto main = Shell::shared()->navigationController();
  if (!stack) stack = main.get();
  // A stack that is presented covers the one below. So does a film or a single picture: that makes room.
  while (const auto above = stack ? stack->presentedViewController() : nullptr) {
    if (above.get() == stack || above->isBeingDismissed()) break;
    const auto next = std::dynamic_pointer_cast<NavigationController>(above);
    if (!next) {
      stack->dismissViewControllerAnimated(false);
      break;
    }
    stack = next.get();
  }
  if (stack) stack->pushViewController(screen, animated);
}
