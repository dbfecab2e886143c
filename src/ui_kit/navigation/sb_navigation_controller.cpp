#include "ui_kit/navigation/sb_navigation_controller.h"

#include "api/shell_screen.h"
#include "platform/base/localized.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_bar.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controllers/search_controller.h"
#include "platform/views/controllers/tab_bar_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/slider.h"
#include "platform/views/editing/text_field.h"
#include "platform/views/editing/text_view.h"
#include "platform/views/motion/animation.h"
#include "platform/views/touches/pan_gesture_recognizer.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window_stack.h"
#include "ui_kit/alerts/right_angle_action_sheet.h"
#include "utilities/geometry.h"
#include "utilities/theme.h"

#include <algorithm>

namespace {

constexpr double kWidth = 320;  // of the whole way
constexpr double kFar = 50;     // from here on it goes back
constexpr double kSeconds = 0.3;

pSBNavigationControllerDelegate* delegateIn(ViewController* controller) {
  return dynamic_cast<pSBNavigationControllerDelegate*>(controller);
}

// In the line of the text that is being written, or close to it.
bool isBesideText(const Touch& touch) {
  constexpr double kNear = 10;
  const auto editor = std::dynamic_pointer_cast<View>(WindowStack::shared().firstResponder());
  if (!dynamic_cast<TextField*>(editor.get()) && !dynamic_cast<TextView*>(editor.get())) return false;
  const double y = touch.location(editor->superview()).y();
  return y > editor->frame().top() - kNear && y < editor->frame().bottom() + kNear;
}

}  // namespace

SBNavigationController::SBNavigationController()
    : recognizer_(std::make_shared<PanGestureRecognizer>()), answers_(std::make_shared<GestureDelegate>()) {
  recognizer_->maximumNumberOfTouches = 1;
  recognizer_->addAction([this](GestureRecognizer&) { paningGestureReceive(*recognizer_); });
  answers_->shouldReceiveTouch = [this](GestureRecognizer&, Touch& touch) { return mayBegin(touch); };
  recognizer_->delegate = answers_;
}

SBNavigationController::~SBNavigationController() {
  if (backgroundView_) backgroundView_->removeFromSuperview();
}

std::shared_ptr<SBNavigationController> SBNavigationController::withRoot(
    const std::shared_ptr<ViewController>& root) {
  auto controller = std::make_shared<SBNavigationController>();
  controller->setViewControllers({root}, false);
  return controller;
}

const std::shared_ptr<SBNavigationController>& SBNavigationController::shareInstance() {
  static const auto* stack = new std::shared_ptr(std::make_shared<SBNavigationController>());
  return *stack;
}

void SBNavigationController::viewDidLoad() {
  NavigationController::viewDidLoad();
  const auto shadow = std::make_shared<ImageView>(QRectF(-10, 0, 10, view()->height()));
  shadow->setImage(themeImage("blue122/leftside_shadow_bg"));
  shadow->setAutoresizing(kFlexibleHeight);
  view()->addSubview(shadow);
  view()->addGestureRecognizer(recognizer_);
}

// Nothing is presented over a screen that stands aside.
void SBNavigationController::viewWillDisappear(bool animated) {
  putBack();
  NavigationController::viewWillDisappear(animated);
}

// Pushes and pops.

void SBNavigationController::endSearch(ViewController* controller) {
  if (const auto tabs = dynamic_cast<TabBarController*>(controller)) {
    for (const auto& child : tabs->viewControllers()) endSearch(child.get());
  }
  if (const auto screen = delegateIn(controller)) screen->sbNavEndSearch();
  SearchController::endAllIn(*controller);
}

void SBNavigationController::cleanUp() {
  putBack();
  if (const auto top = topViewController()) endSearch(top.get());
  RightAngleActionSheet::dismissActionSheets();
}

void SBNavigationController::pushViewController(const std::shared_ptr<ViewController>& controller,
                                                bool animated) {
  const auto& stack = viewControllers();
  const bool isThere = std::find(stack.begin(), stack.end(), controller) != stack.end();
  const bool isPushing = isMoving() && !pushed_.expired() && pushed_.lock() == topViewController();
  if (!controller || isThere || isPushing) return;
  cleanUp();
  if (const auto top = topViewController()) {
    const auto screen = delegateIn(controller.get());
    QString title = screen ? screen->sbNavBackTitleForController(*this, *controller) : QString();
    if (title.isNull()) title = top->title();
    if (title.isEmpty()) title = localized("back");
    top->navigationItem()->setBackItem(std::make_shared<BarButtonItem>(title, nullptr));
    screenShotsList_.push_back(capture());
  }
  pushed_ = controller;
  NavigationController::pushViewController(controller, animated);
}

std::shared_ptr<ViewController> SBNavigationController::popViewControllerAnimated(bool animated) {
  const auto top = topViewController();
  const auto screen = delegateIn(top.get());
  if (screen && !screen->sbNavShouldPopViewControllerAnimated(*this, animated)) return nullptr;
  cleanUp();
  if (!screenShotsList_.empty()) screenShotsList_.pop_back();
  return NavigationController::popViewControllerAnimated(animated);
}

NavigationController::Controllers SBNavigationController::popToViewController(
    const std::shared_ptr<ViewController>& controller, bool animated) {
  const auto& stack = viewControllers();
  const auto place = std::find(stack.begin(), stack.end(), controller);
  if (place == stack.end()) return {};
  cleanUp();
  screenShotsList_.resize(std::min(screenShotsList_.size(), size_t(place - stack.begin())));
  return NavigationController::popToViewController(controller, animated);
}

NavigationController::Controllers SBNavigationController::popToRootViewControllerAnimated(bool animated) {
  cleanUp();
  screenShotsList_.clear();
  return NavigationController::popToRootViewControllerAnimated(animated);
}

void SBNavigationController::setViewControllers(const Controllers& controllers, bool animated) {
  cleanUp();
  const Controllers old = viewControllers();
  NavigationController::setViewControllers(controllers, animated);
  // Where only some below the top have gone, the others keep their pictures: nobody has to appear for them.
  size_t kept = 0;
  std::vector<QImage> pictures;
  for (size_t i = 0; i < old.size() && kept < controllers.size(); ++i) {
    if (old[i] != controllers[kept]) continue;
    ++kept;
    if (i < screenShotsList_.size()) pictures.push_back(screenShotsList_[i]);
  }
  const bool isSameTop = !old.empty() && !controllers.empty() && old.back() == controllers.back();
  if (!isSameTop || kept < controllers.size()) return captureAll();
  // Those that a way back passes over have lost theirs already; then the rest fits as it is.
  if (screenShotsList_.size() + 1 != controllers.size()) screenShotsList_ = std::move(pictures);
}

// No finer than the window shows it: the pictures are the largest ones that the program keeps.
QImage SBNavigationController::capture() {
  const Screen* const screen = Screen::current();
  const double shown = screen ? screen->zoom() * screen->devicePixelRatio() : Phone::shared().scale;
  return view()->snapshot(std::min(shown, Phone::shared().scale));
}

// The screens are shown one after the other, each for its picture.
void SBNavigationController::captureAll() {
  isChange_ = false;
  screenShotsList_.clear();
  const Controllers stack = viewControllers();
  if (stack.size() < 2) return;
  std::vector<QImage> pictures(stack.size() - 1);  // apart: a screen that appears may shorten the list
  for (size_t top = stack.size() - 1; top > 0; --top) {
    NavigationController::popViewControllerAnimated(false);
    pictures[top - 1] = capture();
  }
  screenShotsList_ = std::move(pictures);
  NavigationController::setViewControllers(stack, false);
}

void SBNavigationController::resetScreenShots(int index) {
  if (index >= 0 && size_t(index) < screenShotsList_.size()) screenShotsList_.resize(size_t(index) + 1);
}

// The drag.

void SBNavigationController::resetCanDragBack(bool can) {
  canDragBack_ = can;
  recognizer_->setEnabled(can);
}

bool SBNavigationController::mayBegin(const Touch& touch) {
  if (isReturning_) putBack();  // the next drag needn't wait for the last one
  if (viewControllers().size() < 2 || !canDragBack_ || isMoving_ || isMoving()) return false;
  if (dynamic_cast<Button*>(touch.view()) || dynamic_cast<Slider*>(touch.view())) return false;
  const auto top = topViewController();
  // Whoever chooses words with the mouse may begin beside them.
  const auto* held = dynamic_cast<ShellScreen*>(top.get());
  if ((held && held->holdsWork()) || isBesideText(touch)) return false;
  const auto screen = delegateIn(top.get());
  return !screen || screen->sbNavShouldPanWithTouch(*this, touch);
}

void SBNavigationController::paningGestureReceive(const PanGestureRecognizer& pan) {
  // From where the finger went down: a quick one is far away when the drag is noticed.
  const double way = pan.translation(view()->superview()).x();
  switch (pan.state()) {
    case GestureRecognizer::kBegan:
      if (viewControllers().size() < 2) return;
      if (isChange_) captureAll();
      begin();
      [[fallthrough]];
    case GestureRecognizer::kChanged:
      if (isMoving_) moveViewWithX(way);
      return;
    default:
      if (isMoving_) end(pan.state() == GestureRecognizer::kEnded && way > kFar);
  }
}

void SBNavigationController::begin() {
  const auto visible = topViewController()->view();
  WindowStack::shared().pauseEditing(*visible);
  stilled_ = visible;
  setTakesTouches(false);
  isMoving_ = true;
  ++swipe_;
  if (!backgroundView_) {
    const QRectF whole(QPointF(), view()->frame().size());
    backgroundView_ = std::make_shared<View>(whole);
    lastScreenShotView_ = std::make_shared<ImageView>(whole);
    blackMask_ = std::make_shared<View>(whole);
    blackMask_->setBackgroundColor(Qt::black);
    backgroundView_->setBackgroundColor(Qt::black);
    backgroundView_->addSubview(lastScreenShotView_);
    backgroundView_->addSubview(blackMask_);
  }
  view()->superview()->insertBelow(backgroundView_, view().get());
  lastScreenShotView_->setImage(screenShotsList_.empty() ? Image() : Image(screenShotsList_.back()));
}

void SBNavigationController::moveViewWithX(double x) {
  x = std::clamp(x, 0.0, kWidth);
  frame::setX(*view(), x);
  const double scale = x / 6400 + 0.95;
  lastScreenShotView_->setTransform(QTransform::fromScale(scale, scale));
  blackMask_->setAlpha(0.4 - x / 800);
}

void SBNavigationController::end(bool goesBack) {
  isReturning_ = !goesBack;
  setTakesTouches(isReturning_);
  animate(
      {kSeconds}, [&] { moveViewWithX(goesBack ? kWidth : 0); },
      [self = weak(this), swipe = swipe_, goesBack](bool) {
        const auto kept = self.lock();
        // The stack may have changed meanwhile, and that has put everything in its place.
        if (!kept || !kept->isMoving_ || kept->swipe_ != swipe) return;
        if (goesBack) kept->popViewControllerAnimated(false);
        kept->putBack();
      });
}

void SBNavigationController::putBack() {
  isReturning_ = false;
  if (!std::exchange(isMoving_, false)) return;
  withoutAnimation([&] { frame::setX(*view(), 0); });
  setTakesTouches(true);
  backgroundView_->removeFromSuperview();
  WindowStack::shared().resumeEditing();  // one goes on writing
}

void SBNavigationController::setTakesTouches(bool takes) {
  navigationBar()->setUserInteractionEnabled(takes);
  if (const auto view = stilled_.lock()) view->setUserInteractionEnabled(takes);
}
