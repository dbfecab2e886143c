#include "platform/views/view_controller.h"

#include "platform/views/phone.h"
#include "platform/views/view.h"

#include <algorithm>

ViewController::~ViewController() {
  for (const auto& child : children_) child->parent_ = nullptr;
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
