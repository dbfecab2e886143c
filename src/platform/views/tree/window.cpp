#include "platform/views/tree/window.h"

#include "platform/views/controllers/view_controller.h"
#include "platform/views/motion/animation.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window_stack.h"

Window::Window() : Window(Phone::shared().screenBounds()) {}

Window::Window(const QRectF& frame) : View(frame) { isHidden_ = true; }

Window::~Window() {
  if (root_ && root_->isViewLoaded()) root_->view()->removeFromSuperview();
  WindowStack::shared().hide(*this);
}

void Window::setLevel(double level) {
  if (level_ == level) return;
  level_ = level;
  if (!isHidden()) WindowStack::shared().show(*this);
}

void Window::setHidden(bool hidden) {
  if (isHidden() == hidden) return;
  if (hidden) {
    if (root_) root_->beginAppearanceTransition(false, false);
    View::setHidden(true);
    WindowStack::shared().hide(*this);
  } else {
    if (root_) root_->beginAppearanceTransition(true, false);
    WindowStack::shared().show(*this);
    View::setHidden(false);
  }
  if (root_) root_->endAppearanceTransition();
}

void Window::makeKeyAndVisible() {
  setHidden(false);
  makeKey();
}

void Window::makeKey() { WindowStack::shared().makeKey(*this); }
bool Window::isKey() const { return WindowStack::shared().keyWindow().get() == this; }

void Window::setFillsScreen(bool fills) {
  fillsScreen_ = fills;
  const Screen* const screen = Screen::current();
  withoutAnimation([&] { setFrame(fills && screen ? screen->area() : Phone::shared().screenBounds()); });
}

void Window::setRootViewController(std::shared_ptr<ViewController> controller) {
  if (root_ == controller) return;
  const auto old = std::exchange(root_, std::move(controller));
  if (old && old->isViewLoaded()) old->view()->removeFromSuperview();
  if (!root_) return;
  const auto& view = root_->view();
  view->setFrame(bounds());
  view->setAutoresizing(kFlexibleWidth | kFlexibleHeight);
  insertSubview(view, 0);
}
