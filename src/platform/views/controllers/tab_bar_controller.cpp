#include "platform/views/controllers/tab_bar_controller.h"

#include "platform/base/delegate.h"
#include "platform/views/bars/tab_bar.h"
#include "platform/views/bars/tab_bar_item.h"
#include "platform/views/controls/key_focus.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/view.h"
#include "platform/views/tree/window_stack.h"

#include <QKeyEvent>

TabBarController::TabBarController() : content_(std::make_shared<View>()), bar_(std::make_shared<TabBar>()) {
  bar_->pressed = [this](int index) { press(index); };
}

TabBarController::~TabBarController() { bar_->pressed = nullptr; }

void TabBarController::loadView() {
  ViewController::loadView();
  view()->addSubview(content_);
  view()->addSubview(bar_);
  place();
  if (const auto shown = selectedViewController()) {
    shown->view()->setFrame(content_->bounds());
    content_->addSubview(shown->view());
  }
}

std::shared_ptr<ViewController> TabBarController::selectedViewController() const {
  return selected_ < int(controllers_.size()) ? controllers_[size_t(selected_)] : nullptr;
}

void TabBarController::setViewControllers(const Controllers& controllers) {
  const auto old = std::exchange(controllers_, {});
  for (const auto& controller : old) {
    if (controller->isViewLoaded()) controller->view()->removeFromSuperview();
    controller->removeFromParentViewController();
  }
  controllers_ = controllers;
  TabBar::Items items;
  for (const auto& controller : controllers_) {
    addChildViewController(controller);
    items.push_back(controller->tabBarItem());
  }
  bar_->setItems(items);
  if (selected_ >= int(controllers_.size())) selected_ = 0;
  setSelectedIndex(selected_);
}

void TabBarController::setSelectedIndex(int index) {
  if (index < 0 || (index >= int(controllers_.size()) && !controllers_.empty())) return;
  const auto from = selectedViewController();
  selected_ = index;
  bar_->setSelectedIndex(index);
  const auto to = selectedViewController();
  if (!isViewLoaded() || !to) return;
  const auto& view = to->view();
  if (view->superview() == content_.get()) return;
  if (hasAppeared()) {
    if (from && from != to) from->beginAppearanceTransition(false, false);
    to->beginAppearanceTransition(true, false);
  }
  if (from && from != to && from->isViewLoaded()) from->view()->removeFromSuperview();
  view->setFrame(content_->bounds());
  content_->addSubview(view);
  endAppearanceOf(*to);
}

void TabBarController::press(int index) {
  const auto controller = controllers_[size_t(index)];
  if (!ask(delegate, &TabBarDelegate::shouldSelectViewController, true, *controller)) return;
  setSelectedIndex(index);
  ask(delegate, &TabBarDelegate::didSelectViewController, *controller);
}

void TabBarController::setTabBarOffset(double offset) {
  barOffset_ = std::clamp(offset, 0.0, Phone::shared().tabBarHeight);
  if (isViewLoaded()) place();
}

void TabBarController::place() {
  const QRectF area = view()->bounds();
  const double high = Phone::shared().tabBarHeight;
  bar_->setFrame({0, area.height() - high + barOffset_, area.width(), high});
  content_->setFrame({0, 0, area.width(), area.height() - high + barOffset_});
  if (const auto shown = selectedViewController(); shown && shown->isViewLoaded()) {
    shown->view()->setFrame(content_->bounds());
  }
}

void TabBarController::viewDidLayoutSubviews() { place(); }

bool TabBarController::keyPressed(const QKeyEvent& event) {
  const bool isTab = event.key() == Qt::Key_Tab || event.key() == Qt::Key_Backtab;
  if (!isTab || !(event.modifiers() & Qt::ControlModifier) || controllers_.empty())
    return ViewController::keyPressed(event);
  const bool isBack = event.key() == Qt::Key_Backtab || event.modifiers() & Qt::ShiftModifier;
  const int count = int(controllers_.size());
  press((selected_ + (isBack ? count - 1 : 1)) % count);
  WindowStack::shared().keyFocus().arrive();
  return true;
}

std::shared_ptr<Responder> TabBarController::keyTarget() {
  const auto shown = selectedViewController();
  return isBelowAnother() || !shown ? ViewController::keyTarget() : shown->keyTarget();
}
