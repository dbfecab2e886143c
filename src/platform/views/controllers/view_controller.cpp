#include "platform/views/controllers/view_controller.h"

#include "platform/base/log.h"
#include "platform/base/main_queue.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/bars/tab_bar_item.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controllers/search_controller.h"
#include "platform/views/controllers/tab_bar_controller.h"
#include "platform/views/motion/animation.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/view.h"
#include "platform/views/tree/window_stack.h"

#include <algorithm>

namespace {

constexpr double kPresentSeconds = 0.35;

}  // namespace

ViewController::~ViewController() {
  for (const auto& child : children_) child->parent_ = nullptr;
  if (presented_) presented_->presenting_ = nullptr;
  if (view_) view_->controller_ = nullptr;
}

const std::shared_ptr<View>& ViewController::view() {
  if (!view_) {
    loadView();
    if (!view_) setView(std::make_shared<View>(Phone::shared().applicationFrame()));
    viewDidLoad();
  }
  return view_;
}

void ViewController::setView(std::shared_ptr<View> view) {
  if (view_) view_->controller_ = nullptr;
  view_ = std::move(view);
  if (view_) view_->controller_ = this;
}

bool ViewController::isVisible() const { return view_ && view_->window(); }

void ViewController::loadView() {
  auto view = std::make_shared<View>(Phone::shared().applicationFrame());
  view->setAutoresizing(kFlexibleWidth | kFlexibleHeight);
  setView(view);
}

void ViewController::addChildViewController(const std::shared_ptr<ViewController>& child) {
  if (!child || child->parent_ == this) return;
  child->removeFromParentViewController();
  child->willMoveToParentViewController(this);
  child->parent_ = this;
  children_.push_back(child);
}

void ViewController::removeFromParentViewController() {
  if (!parent_) return;
  const auto kept = ref(this);
  std::erase(parent_->children_, kept);
  parent_ = nullptr;
  didMoveToParentViewController(nullptr);
}

std::vector<std::shared_ptr<ViewController>> ViewController::childrenInView() const {
  std::vector<std::shared_ptr<ViewController>> found;
  if (!shouldAutomaticallyForwardAppearanceMethods()) return found;
  std::copy_if(children_.begin(), children_.end(), std::back_inserter(found), [this](const auto& child) {
    return child->view_ && view_ && child->view_->isDescendantOf(view_.get());
  });
  return found;
}

void ViewController::beginAppearanceTransition(bool isAppearing, bool animated) {
  const bool isOnItsWay = isAppearing ? appearance_ == kAppearing || appearance_ == kAppeared
                                      : appearance_ == kDisappearing || appearance_ == kDisappeared;
  if (isOnItsWay) return;
  const auto kept = ref(this);
  view();
  appearance_ = isAppearing ? kAppearing : kDisappearing;
  isAnimated_ = animated;
  if (isAppearing) {
    viewWillAppear(animated);
  } else {
    WindowStack::shared().pauseEditing(*view_);
    viewWillDisappear(animated);
  }
  for (const auto& child : childrenInView()) child->beginAppearanceTransition(isAppearing, animated);
}

void ViewController::endAppearanceTransition() {
  if (appearance_ != kAppearing && appearance_ != kDisappearing) return;
  const auto kept = ref(this);
  const auto children = childrenInView();
  if (appearance_ == kAppearing) {
    appearance_ = kAppeared;
    viewDidAppear(isAnimated_);
  } else {
    appearance_ = kDisappeared;
    viewDidDisappear(isAnimated_);
  }
  for (const auto& child : children) child->endAppearanceTransition();
  WindowStack::shared().resumeEditing();
}

void ViewController::viewEntersWindow() {
  if (appearance_ != kDisappeared || isForwardedByHand()) return;
  beginAppearanceTransition(true, false);
  // Inside a controller that is still on its way, this one arrives with it.
  if (!parent_ || parent_->appearance_ != kAppearing) endAppearanceTransition();
}

Responder* ViewController::nextResponder() const {
  if (view_ && view_->superview()) return view_->superview();
  return parent_;
}

void ViewController::endAppearanceOf(ViewController& child) {
  if (appearance_ != kAppearing) child.endAppearanceTransition();
}

// What is typed while a screen leaves is meant for the one that it uncovers.
bool ViewController::isBelowAnother() const {
  const auto above = presentedViewController();
  return above && !above->isBeingDismissed_;
}

std::shared_ptr<Responder> ViewController::keyTarget() {
  if (presented_ && isBelowAnother()) return presented_->keyTarget();
  for (const auto& child : children_) {
    const auto search = std::dynamic_pointer_cast<SearchController>(child);
    if (search && search->isActive()) return search;
  }
  return ref(static_cast<Responder*>(this));
}

// Bars.

void ViewController::setTitle(const QString& title) {
  title_ = title;
  navigationItem()->setTitle(title);
  tabBarItem()->setTitle(title);
}

const std::shared_ptr<NavigationItem>& ViewController::navigationItem() {
  if (!navigationItem_) navigationItem_ = std::make_shared<NavigationItem>();
  return navigationItem_;
}

const std::shared_ptr<TabBarItem>& ViewController::tabBarItem() {
  if (!tabBarItem_) tabBarItem_ = std::make_shared<TabBarItem>();
  return tabBarItem_;
}

NavigationController* ViewController::navigationController() const {
  for (ViewController* at = parent_; at; at = at->parent_) {
    if (auto found = dynamic_cast<NavigationController*>(at)) return found;
  }
  return nullptr;
}

TabBarController* ViewController::tabBarController() const {
  for (ViewController* at = parent_; at; at = at->parent_) {
    if (auto found = dynamic_cast<TabBarController*>(at)) return found;
  }
  return nullptr;
}

// Presenting.

std::shared_ptr<ViewController> ViewController::presentedViewController() const {
  for (const ViewController* at = this; at; at = at->parent_) {
    if (at->presented_) return at->presented_;
  }
  return nullptr;
}

ViewController* ViewController::presentingViewController() const {
  for (const ViewController* at = this; at; at = at->parent_) {
    if (at->presenting_) return at->presenting_;
  }
  return nullptr;
}

void ViewController::presentViewController(const std::shared_ptr<ViewController>& controller, bool animated,
                                           Completion completion) {
  ViewController* context = this;
  while (context->parent_) context = context->parent_;
  const auto kept = ref(context);
  if (const auto before = context->presented_) before->leave();  // if it is on its way out
  View* const below = context->view().get();
  View* const around = below->superview();
  // One screen at a time, and only over one that can be seen. The completion comes all the same.
  if (!around || context->presented_ || controller->presenting_ || controller->parent_) {
    logWarning(QString("%1 can't be presented over %2").arg(controller->className(), context->className()));
    if (completion) runOnMain(std::move(completion));
    return;
  }
  context->presented_ = controller;
  controller->presenting_ = context;
  controller->isBeingPresented_ = true;
  withoutAnimation([&] { controller->view()->setFrame(below->frame()); });
  context->beginAppearanceTransition(false, animated);
  const QRectF home = below->frame();  // one that was being dragged aside is back by now
  controller->beginAppearanceTransition(true, animated);
  withoutAnimation([&] {
    around->insertAbove(controller->view(), below);
    if (animated) controller->view()->setFrame(home.translated(0, home.height()));
  });

  // The second half of a double click would hit a button that has not come into view yet.
  const bool isShielded =
      animated && controller->view()->isUserInteractionEnabled() && below->isUserInteractionEnabled();
  if (isShielded) {
    controller->view()->setUserInteractionEnabled(false);
    below->setUserInteractionEnabled(false);
  }

  controller->arrive_ = [controller = controller.get(), context, isShielded,
                         completion = std::move(completion)] {
    const auto kept = ref(controller);
    endAnimationsOf(*controller->view());  // nothing is left beside it
    if (isShielded) {
      controller->view()->setUserInteractionEnabled(true);
      context->view()->setUserInteractionEnabled(true);
    }
    if (context->isViewLoaded()) {
      context->view()->removeFromSuperview();
      context->endAppearanceTransition();
    }
    controller->endAppearanceTransition();
    controller->isBeingPresented_ = false;
    if (completion) completion();
  };
  animate(
      {animated ? kPresentSeconds : 0, 0, Curve::kKeyboard}, [&] { controller->view()->setFrame(home); },
      [weak = std::weak_ptr(controller)](bool) {
        if (const auto arrived = weak.lock()) arrived->arrive();
      });
}

void ViewController::arrive() {
  if (const auto arrive = std::exchange(arrive_, nullptr)) arrive();
}

void ViewController::leave() {
  if (const auto leave = std::exchange(leave_, nullptr)) leave();
}

void ViewController::endTransitions() {
  if (const auto above = presented_) {
    above->arrive();
    above->leave();
    above->endTransitions();
  }
  for (const auto& child : std::vector(children_)) child->endTransitions();
}

void ViewController::dismissViewControllerAnimated(bool animated, Completion completion) {
  if (presented_) return dismissPresented(animated, std::move(completion));
  for (ViewController* at = this; at; at = at->parent_) {
    if (at->presented_) return at->dismissPresented(animated, std::move(completion));
    if (at->presenting_) return at->presenting_->dismissPresented(animated, std::move(completion));
  }
  if (completion) runOnMain(std::move(completion));
}

void ViewController::dismissPresented(bool animated, Completion completion) {
  const auto kept = ref(this);
  const auto controller = presented_;
  controller->arrive();
  if (controller->isBeingDismissed_) {
    // The second caller waits for the same end.
    controller->dismissed_.push_back(std::move(completion));
    return;
  }
  controller->dismissed_.push_back(std::move(completion));
  // A pile of screens goes as one: those above vanish with the lowest.
  if (controller->presented_) controller->dismissPresented(false, {});
  controller->isBeingDismissed_ = true;
  View* const above = controller->view().get();
  const bool isCovered = !view()->superview();
  controller->beginAppearanceTransition(false, animated);
  QRectF home = above->frame();                          // a film gives back what it took beside the phone
  if (isCovered) home.moveLeft(view()->frame().left());  // a finger may have drawn the upper one aside
  if (isCovered) {
    beginAppearanceTransition(true, animated);
    withoutAnimation([&] {
      view()->setFrame(home);
      if (View* const around = above->superview()) around->insertBelow(view(), above);
    });
  }
  controller->leave_ = [kept, controller = controller.get(), home] {
    const auto left = ref(controller);
    left->view()->removeFromSuperview();
    left->view()->setFrame(home);
    left->endAppearanceTransition();
    left->isBeingDismissed_ = false;
    left->presenting_ = nullptr;
    if (kept->presented_ == left) kept->presented_ = nullptr;
    kept->endAppearanceTransition();
    for (const auto& done : std::exchange(left->dismissed_, {})) {
      if (done) done();
    }
  };
  animate(
      {animated ? kPresentSeconds : 0, 0, Curve::kKeyboard},
      [&] {
        if (animated) above->setFrame(home.translated(0, home.height()));
      },
      [controller](bool) { controller->leave(); });
}
