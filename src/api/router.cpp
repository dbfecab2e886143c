#include "api/router.h"

#include "api/shell.h"
#include "api/singleton_object.h"
#include "platform/views/controllers/navigation_controller.h"

void router::push(const std::shared_ptr<ViewController>& screen, bool animated) {
  const auto shown = SingletonObject::getCurrentController();
  NavigationController* stack = shown ? shown->navigationController() : nullptr;
  const auto main = Shell::shared()->navigationController();
  if (!stack) stack = main.get();
  // A stack that is presented covers the one below.
  while (const auto above =
             stack ? std::dynamic_pointer_cast<NavigationController>(stack->presentedViewController())
                   : nullptr) {
    if (above.get() == stack || above->isBeingDismissed()) break;
    stack = above.get();
  }
  if (stack) stack->pushViewController(screen, animated);
}
