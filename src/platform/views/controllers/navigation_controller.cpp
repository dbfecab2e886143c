#include "platform/views/controllers/navigation_controller.h"

#include "platform/base/delegate.h"
#include "platform/base/pictures.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_bar.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/motion/animation.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"

#include <algorithm>
#include <QKeyEvent>

namespace {

constexpr double kSeconds = 0.3;
constexpr double kShift = 0.3;  // how far the screen below gives way, of its width

}  // namespace

NavigationController::NavigationController()
    : content_(std::make_shared<View>()), bar_(std::make_shared<NavigationBar>()) {
  bar_->backPressed = [this] { popViewControllerAnimated(true); };
}

NavigationController::~NavigationController() { bar_->backPressed = nullptr; }

std::shared_ptr<NavigationController> NavigationController::withRoot(
    const std::shared_ptr<ViewController>& root) {
  auto controller = std::make_shared<NavigationController>();
  controller->setViewControllers({root}, false);
  return controller;
}

void NavigationController::loadView() {
  auto view = std::make_shared<View>(Phone::shared().screenBounds());
  view->setAutoresizing(kFlexibleWidth | kFlexibleHeight);
  view->setBackgroundColor(Qt::white);
  content_->setFrame(view->bounds());
  view->addSubview(content_);
  view->addSubview(bar_);
  setView(view);
  placeBar();
  if (const auto top = topViewController()) {
    top->view()->setFrame(contentFrame());
    content_->addSubview(top->view());
  }
}

std::shared_ptr<ViewController> NavigationController::visibleViewController() const {
  auto visible = topViewController();
  while (visible && visible->presentedViewController()) visible = visible->presentedViewController();
  return visible;
}

std::shared_ptr<Responder> NavigationController::keyTarget() {
  if (isBelowAnother() || stack_.empty()) return ViewController::keyTarget();
  return stack_.back()->keyTarget();
}

bool NavigationController::keyPressed(const QKeyEvent& event) {
  if (!key_buttons::leadsBack(event) || stack_.size() < 2) return ViewController::keyPressed(event);
  // Keys lead only where a button does.
  const NavigationItem& item = *stack_.back()->navigationItem();
  if (isMoving()) return true;
  const auto own = item.leftItems().empty() ? nullptr : item.leftItems().front()->button();
  if (own && !isBarHidden_) {
    key_buttons::pressIfInReach(*own);
  } else if (!item.hidesBackButton() || !item.leftItems().empty()) {
    popViewControllerAnimated(true);
  }
  return true;
}

// The stack.

void NavigationController::pushViewController(const std::shared_ptr<ViewController>& controller,
                                              bool animated) {
  if (!controller || std::find(stack_.begin(), stack_.end(), controller) != stack_.end()) return;
  Controllers stack = stack_;
  stack.push_back(controller);
  show(stack, animated);
}

std::shared_ptr<ViewController> NavigationController::popViewControllerAnimated(bool animated) {
  if (stack_.size() < 2) return nullptr;
  const auto top = stack_.back();
  show(Controllers(stack_.begin(), stack_.end() - 1), animated);
  return top;
}

NavigationController::Controllers NavigationController::popToViewController(
    const std::shared_ptr<ViewController>& controller, bool animated) {
  const auto place = std::find(stack_.begin(), stack_.end(), controller);
  if (place == stack_.end() || place + 1 == stack_.end()) return {};
  const Controllers gone(place + 1, stack_.end());
  show(Controllers(stack_.begin(), place + 1), animated);
  return gone;
}

NavigationController::Controllers NavigationController::popToRootViewControllerAnimated(bool animated) {
  if (stack_.size() < 2) return {};
  const Controllers gone(stack_.begin() + 1, stack_.end());
  show({stack_.front()}, animated);
  return gone;
}

void NavigationController::setViewControllers(const Controllers& controllers, bool animated) {
  if (controllers != stack_) show(controllers, animated);
}

void NavigationController::show(const Controllers& stack, bool animated) {
  settle();
  const auto kept = weak_from_this().lock();  // none while being made
  const auto from = topViewController();
  const Controllers old = std::exchange(stack_, stack);
  const auto to = topViewController();
  const bool isBack = std::find(old.begin(), old.end(), to) != old.end();
  for (const auto& controller : stack_) addChildViewController(controller);
  const auto drop = [this, old] {
    for (const auto& controller : old) {
      const bool isGone = std::find(stack_.begin(), stack_.end(), controller) == stack_.end();
      if (isGone && controller->parentViewController() == this) controller->removeFromParentViewController();
    }
  };
  if (!isViewLoaded() || from == to) {
    drop();
    showItems(0);
    return;
  }

  if (to) to->view();  // it loads before anybody hears of the change
  const bool isShown = hasAppeared();
  animated = animated && from && to && isShown;
  if (to) setMovingIn(*to, !isBack);
  if (isShown) {
    if (from) from->beginAppearanceTransition(false, animated);
    if (to) to->beginAppearanceTransition(true, animated);
  }
  if (to) ask(delegate, &NavigationDelegate::willShowViewController, *to, animated);
  const QRectF frame = contentFrame();  // the new screen may have shown or hidden a bar
  if (to) {
    withoutAnimation([&] {
      to->view()->setFrame(frame);
      content_->insertSubview(to->view(), isBack ? 0 : int(content_->subviews().size()));
    });
  }
  showItems(!animated ? 0 : isBack ? -1 : 1);

  settle_ = [=, this] {
    content_->setUserInteractionEnabled(true);
    bar_->setUserInteractionEnabled(true);
    if (edge_) edge_->removeFromSuperview();
    if (from) {
      if (from->isViewLoaded()) from->view()->removeFromSuperview();
      from->endAppearanceTransition();
    }
    drop();
    if (!to) return;
    to->view()->setFrame(contentFrame());
    endAnimationsOf(*to->view());  // nothing is left beside it
    endAppearanceOf(*to);
    setMovingIn(*to, false);
    didShowViewController(*to, animated);
  };
  if (!animated) return settle();

  content_->setUserInteractionEnabled(false);
  bar_->setUserInteractionEnabled(false);  // a double click must not press the next screen's button
  const double width = content_->width();
  const QPointF home = to->view()->center();
  const QPointF aside(width, 0), below(-width * kShift, 0);
  withoutAnimation([&] {
    to->view()->setCenter(home + (isBack ? below : aside));
    showEdge(isBack ? 0 : width);
  });
  const int transition = ++transition_;
  animate(
      {kSeconds, 0, Curve::kKeyboard},
      [&] {
        to->view()->setCenter(home);
        from->view()->setCenter(from->view()->center() + (isBack ? aside : below));
        edge_->setCenter(edge_->center() + (isBack ? aside : -aside));
      },
      [weak = weak(this), transition](bool) {
        // A newer transition has already ended this one.
        const auto self = weak.lock();
        if (self && self->transition_ == transition) self->settle();
      });
}

void NavigationController::showEdge(double x) {
  if (!edge_) edge_ = std::make_shared<ImageView>(Image(pictures::named("leftside_shadow_bg")));
  edge_->setFrame({x - edge_->width(), 0, edge_->width(), content_->height()});
  content_->addSubview(edge_);
}

void NavigationController::settle() {
  if (const auto settle = std::exchange(settle_, nullptr)) settle();
}

void NavigationController::endTransitions() {
  settle();
  ViewController::endTransitions();
}

void NavigationController::didShowViewController(ViewController& controller, bool animated) {
  ask(delegate, &NavigationDelegate::didShowViewController, controller, animated);
}

// The bar.

void NavigationController::showItems(int direction) {
  const auto top = topViewController();
  const auto below = stack_.size() > 1 ? stack_[stack_.size() - 2]->navigationItem() : nullptr;
  bar_->showItem(top ? top->navigationItem() : nullptr, below,
                 direction > 0   ? NavigationBar::Transition::kForth
                 : direction < 0 ? NavigationBar::Transition::kBack
                                 : NavigationBar::Transition::kNone);
}

QRectF NavigationController::contentFrame() const {
  const Phone& phone = Phone::shared();
  const double top = isBarHidden_ ? 0 : phone.statusBarHeight + phone.navigationBarHeight;
  return {0, top, content_->width(), content_->height() - top};
}

void NavigationController::placeBar() {
  const Phone& phone = Phone::shared();
  const double width = content_->width();
  bar_->setOverhang(phone.statusBarHeight);
  bar_->setFrame({0, isBarHidden_ ? -phone.navigationBarHeight : phone.statusBarHeight, width,
                  phone.navigationBarHeight});
  if (const auto top = topViewController(); top && top->isViewLoaded() && !isMoving()) {
    top->view()->setFrame(contentFrame());
  }
}

void NavigationController::viewDidLayoutSubviews() {
  if (content_->frame() == view()->bounds()) return;
  content_->setFrame(view()->bounds());
  placeBar();
}

void NavigationController::setNavigationBarHidden(bool hidden, bool animated) {
  if (isBarHidden_ == hidden) return;
  isBarHidden_ = hidden;
  if (!hidden) bar_->setHidden(false);
  animate(
      {animated ? 0.2 : 0}, [this] { placeBar(); },
      [weak = weak_from_this()](bool) {
        if (const auto self = std::static_pointer_cast<NavigationController>(weak.lock())) {
          self->bar_->setHidden(self->isBarHidden_);
        }
      });
}
