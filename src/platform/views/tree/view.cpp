#include "platform/views/tree/view.h"

#include "platform/views/controllers/view_controller.h"
#include "platform/views/controls/key_focus.h"
#include "platform/views/motion/animator.h"
#include "platform/views/touches/gesture_recognizer.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/touches/touch_dispatcher.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/view_painter.h"
#include "platform/views/tree/window.h"
#include "platform/views/tree/window_stack.h"

#include <algorithm>
#include <cmath>

namespace {

double mix(double from, double to, double part) { return from + (to - from) * part; }
QPointF mix(const QPointF& from, const QPointF& to, double part) { return from + (to - from) * part; }
QRectF mix(const QRectF& from, const QRectF& to, double part) {
  return {mix(from.topLeft(), to.topLeft(), part),
          QSizeF(mix(from.width(), to.width(), part), mix(from.height(), to.height(), part))};
}

QColor mix(const QColor& from, const QColor& to, double part) {
  // A clear colour has no hue of its own: "clear" to red passes through half-transparent red, not grey.
  const QColor start = from.alpha() ? from : QColor(to.red(), to.green(), to.blue(), 0);
  const QColor end = to.alpha() ? to : QColor(from.red(), from.green(), from.blue(), 0);
  return QColor::fromRgbF(mix(start.redF(), end.redF(), part), mix(start.greenF(), end.greenF(), part),
                          mix(start.blueF(), end.blueF(), part), mix(start.alphaF(), end.alphaF(), part));
}

// Turning, scaling and shearing apart: mixed as plain numbers, half a turn would shrink the view to a point.
struct Parts {
  double angle, scaleX, scaleY, shear;
  explicit Parts(const QTransform& t) {
    const double determinant = t.m11() * t.m22() - t.m12() * t.m21();
    scaleX = std::hypot(t.m11(), t.m12());
    angle = scaleX > 0 ? std::atan2(t.m12(), t.m11()) : std::atan2(-t.m21(), t.m22());
    scaleY = scaleX > 0 ? determinant / scaleX : std::hypot(t.m21(), t.m22());
    shear = scaleX > 0 ? (t.m11() * t.m21() + t.m12() * t.m22()) / scaleX : 0;
  }
};

QTransform mix(const QTransform& from, const QTransform& to, double part) {
  if (part >= 1) return to;
  const QPointF offset = mix({from.dx(), from.dy()}, {to.dx(), to.dy()}, part);
  const Parts a(from), b(to);
  double turn = b.angle - a.angle;
  if (turn > M_PI) turn -= 2 * M_PI;
  if (turn < -M_PI) turn += 2 * M_PI;
  const double angle = a.angle + turn * part;
  const double scaleX = mix(a.scaleX, b.scaleX, part), scaleY = mix(a.scaleY, b.scaleY, part);
  const double shear = mix(a.shear, b.shear, part);
  const double c = std::cos(angle), s = std::sin(angle);
  return {c * scaleX, s * scaleX, c * shear - s * scaleY, s * shear + c * scaleY, offset.x(), offset.y()};
}

}  // namespace

View::View(const QRectF& frame) {
  model_.center = frame.center();
  model_.bounds = QRectF(QPointF(), frame.size());
}

View::~View() {
  if (runs_) Animator::shared().drop(*this, true);
  for (const auto& gesture : gestures_) gesture->view_ = nullptr;
  for (const auto& view : subviews_) view->superview_ = nullptr;
  if (mask_) mask_->superview_ = nullptr;
}

QRectF View::frame() const {
  const QSizeF size = model_.bounds.size();
  const QRectF around(-size.width() / 2, -size.height() / 2, size.width(), size.height());
  return model_.transform.mapRect(around).translated(model_.center);
}

void View::setFrame(const QRectF& frame) {
  QSizeF size = frame.size();
  QPointF offset;
  if (!model_.transform.isIdentity()) {
    bool isPossible = false;
    const QTransform back = model_.transform.inverted(&isPossible);
    size = isPossible ? back.mapRect(QRectF(QPointF(), size)).size() : model_.bounds.size();
    offset = {model_.transform.dx(), model_.transform.dy()};
  }
  change(kCenter, &Look::center, frame.center() - offset);
  const QSizeF old = model_.bounds.size();
  change(kBounds, &Look::bounds, QRectF(model_.bounds.topLeft(), size));
  if (old != size) resizeSubviews(old);
}

void View::setBounds(const QRectF& bounds) {
  const QSizeF old = model_.bounds.size();
  change(kBounds, &Look::bounds, bounds);
  if (old != bounds.size()) resizeSubviews(old);
}

void View::setCenter(const QPointF& center) { change(kCenter, &Look::center, center); }
void View::setTransform(const QTransform& transform) { change(kTransform, &Look::transform, transform); }
void View::setAlpha(double alpha) { change(kAlpha, &Look::alpha, std::clamp(alpha, 0.0, 1.0)); }
void View::setBackgroundColor(const QColor& color) { change(kBackground, &Look::background, color); }
void View::setCornerRadius(double radius) { change(kCornerRadius, &Look::cornerRadius, radius); }

template <class T>
void View::change(Property property, T Look::*member, const T& value) {
  if (model_.*member == value) return;
  if (!runs_ && !Animator::isRecording()) {
    markArea();
    model_.*member = value;
    markArea();
    return;
  }
  const T from = shown().*member;
  if (!shown_) shown_ = std::make_unique<Look>(model_);
  model_.*member = value;
  animateShown(property, [this, member, from, value](double part) {
    if (!shown_) return;
    markArea();
    (*shown_).*member = part >= 1 ? value : mix(from, value, part);
    if constexpr (std::is_same_v<T, QRectF>) {
      shown_->bounds.translate(model_.bounds.topLeft() - value.topLeft());  // scrolled since
    }
    markArea();
  });
}

void View::scrollBounds(const QPointF& origin) {
  markArea();
  model_.bounds.moveTopLeft(origin);
  if (shown_) shown_->bounds.moveTopLeft(origin);
  markArea();
}

void View::animateShown(int property, std::function<void(double)> step) {
  Animator::shared().run(*this, property, std::move(step));
  if (!runs_) shown_.reset();
}

void View::resizeSubviews(const QSizeF& old) {
  const QSizeF now = model_.bounds.size();
  // What grew is shared out evenly among the flexible parts of each direction.
  const auto follow = [](double change, unsigned mask, unsigned before, unsigned middle, double& position,
                         double& size) {
    const int parts =
        bool(mask & before) + bool(mask & middle) +
        bool(mask & (before == kFlexibleLeftMargin ? kFlexibleRightMargin : kFlexibleBottomMargin));
    if (!parts) return;
    if (mask & before) position += change / parts;
    if (mask & middle) size += change / parts;
  };
  for (const auto& view : subviews_) {
    if (!view->autoresizing_) continue;
    const QRectF frame = view->frame();
    double x = frame.x(), y = frame.y(), width = frame.width(), height = frame.height();
    follow(now.width() - old.width(), view->autoresizing_, kFlexibleLeftMargin, kFlexibleWidth, x, width);
    follow(now.height() - old.height(), view->autoresizing_, kFlexibleTopMargin, kFlexibleHeight, y, height);
    view->setFrame({x, y, width, height});
  }
  sizeDidChange(old);
  setNeedsLayout();
}

QSizeF View::sizeThatFits(const QSizeF&) const { return model_.bounds.size(); }

void View::sizeToFit() {
  const QRectF old = frame();
  setFrame({old.topLeft(), sizeThatFits(old.size())});
}

// Coordinates.

QTransform View::toSuperview(const Look& look) {
  const QPointF middle = look.bounds.center();
  if (look.transform.isIdentity()) {
    return QTransform::fromTranslate(look.center.x() - middle.x(), look.center.y() - middle.y());
  }
  return QTransform::fromTranslate(-middle.x(), -middle.y()) * look.transform *
         QTransform::fromTranslate(look.center.x(), look.center.y());
}

QTransform View::toScreen() const {
  QTransform transform = toSuperview(model_);
  for (const View* view = superview_; view; view = view->superview_) transform *= toSuperview(view->model_);
  return transform;
}

QTransform View::shownToScreen() const {
  QTransform transform = toSuperview(shown());
  for (const View* view = superview_; view; view = view->superview_) transform *= toSuperview(view->shown());
  return transform;
}

QPointF View::convert(const QPointF& point, const View* to) const {
  const QPointF onScreen = toScreen().map(point);
  return to ? to->fromScreen(onScreen) : onScreen;
}

QRectF View::convert(const QRectF& rect, const View* to) const {
  const QTransform transform = to ? toScreen() * to->toScreen().inverted() : toScreen();
  return transform.mapRect(rect);
}

QPointF View::fromScreen(const QPointF& point) const { return toScreen().inverted().map(point); }

// Look.

void View::setHidden(bool hidden) {
  if (isHidden_ == hidden) return;
  markArea();
  isHidden_ = hidden;
  markArea();
}

void View::setClipsToBounds(bool clips) {
  if (clips_ == clips) return;
  markArea();
  clips_ = clips;
  markArea();
}

void View::setBorder(double width, const QColor& color) {
  if (borderWidth_ == width && borderColor_ == color) return;
  borderWidth_ = width;
  borderColor_ = color;
  setNeedsDisplay();
}

void View::setMask(std::shared_ptr<View> mask) {
  if (mask_) mask_->superview_ = nullptr;
  mask_ = std::move(mask);
  // Its changes repaint this view, but it is no subview: it takes no touches.
  if (mask_) mask_->superview_ = this;
  markArea();
}

void View::setIsolated(bool isolated) {
  isIsolated_ = isolated;
  markArea();
}

// The tree.

void View::addSubview(const std::shared_ptr<View>& view) { attach(view, subviews_.size()); }

void View::insertSubview(const std::shared_ptr<View>& view, int index) {
  attach(view, size_t(std::max(index, 0)));
}

void View::insertBelow(const std::shared_ptr<View>& view, const View* sibling) {
  if (view.get() == sibling) return;
  const auto place = std::find_if(subviews_.begin(), subviews_.end(),
                                  [=](const auto& other) { return other.get() == sibling; });
  attach(view, size_t(place - subviews_.begin()));
}

void View::insertAbove(const std::shared_ptr<View>& view, const View* sibling) {
  if (view.get() == sibling) return;
  const auto place = std::find_if(subviews_.begin(), subviews_.end(),
                                  [=](const auto& other) { return other.get() == sibling; });
  attach(view, size_t(place - subviews_.begin()) + 1);
}

void View::bringSubviewToFront(const View* view) {
  const auto place = std::find_if(subviews_.begin(), subviews_.end(),
                                  [=](const auto& other) { return other.get() == view; });
  if (place == subviews_.end()) return;
  std::rotate(place, place + 1, subviews_.end());
  view->markArea();
}

void View::sendSubviewToBack(const View* view) {
  const auto place = std::find_if(subviews_.begin(), subviews_.end(),
                                  [=](const auto& other) { return other.get() == view; });
  if (place == subviews_.end()) return;
  std::rotate(subviews_.begin(), place, place + 1);
  view->markArea();
}

void View::attach(const std::shared_ptr<View>& view, size_t index) {
  if (!view || isDescendantOf(view.get())) return;
  const std::shared_ptr<View> kept = view;  // the caller's reference may be the one in the old parent
  Window* const window = this->window();
  if (kept->superview_ == this) {
    // A change of place only: it doesn't leave the window.
    const auto old = std::find(subviews_.begin(), subviews_.end(), kept);
    const size_t from = size_t(old - subviews_.begin());
    subviews_.erase(old);
    if (index > from) --index;
    subviews_.insert(subviews_.begin() + std::min(index, subviews_.size()), kept);
    kept->markArea();
    return;
  }
  if (View* old = kept->superview_) {
    if (old->window() != window) {
      kept->removeFromSuperview();
    } else {
      old->willRemoveSubview(*kept);
      kept->markArea();
      std::erase(old->subviews_, kept);
      old->setNeedsLayout();
    }
  }
  const bool isNewInWindow = window && !kept->superview_;
  kept->superview_ = this;
  subviews_.insert(subviews_.begin() + std::min(index, subviews_.size()), kept);
  if (isNewInWindow) kept->moveToWindow(window);
  kept->setNeedsLayout();
  setNeedsLayout();
  kept->markArea();
  kept->didMoveToSuperview();
  didAddSubview(*kept);
}

void View::removeFromSuperview() {
  View* const parent = superview_;
  if (!parent) return;
  const auto place = std::find_if(parent->subviews_.begin(), parent->subviews_.end(),
                                  [this](const auto& view) { return view.get() == this; });
  if (place == parent->subviews_.end()) return;
  const std::shared_ptr<View> kept = *place;
  const bool wasInWindow = window();
  if (wasInWindow) announceLeaving();
  parent->willRemoveSubview(*this);
  markArea();
  std::erase(parent->subviews_, kept);
  superview_ = nullptr;
  parent->setNeedsLayout();
  if (wasInWindow) moveToWindow(nullptr);
  didMoveToSuperview();
}

void View::announceLeaving() {
  if (controller_ && !controller_->isForwardedByHand()) controller_->beginAppearanceTransition(false, false);
  const auto views = subviews_;
  for (const auto& view : views) view->announceLeaving();
}

void View::moveToWindow(Window* window) {
  if (controller_ && !controller_->isForwardedByHand()) {
    if (window && !window->isHidden()) controller_->viewEntersWindow();
    if (!window) controller_->endAppearanceTransition();
  }
  if (!window) {
    if (runs_) Animator::shared().drop(*this, false);
    WindowStack::shared().viewLeft(*this);
  }
  didMoveToWindow();
  const auto views = subviews_;
  for (const auto& view : views) {
    // One that was taken off meanwhile, by what another did on leaving, has left the window all the same.
    if (view->superview_ == this || (!window && !view->window())) view->moveToWindow(window);
  }
}

bool View::isDescendantOf(const View* other) const {
  for (const View* view = this; view; view = view->superview_) {
    if (view == other) return true;
  }
  return false;
}

Window* View::window() const { return superview_ ? superview_->window() : nullptr; }

View* View::viewWithTag(int tag) {
  if (tag_ == tag) return this;
  for (const auto& view : subviews_) {
    if (View* found = view->viewWithTag(tag)) return found;
  }
  return nullptr;
}

// Layout.

void View::setNeedsLayout() {
  needsLayout_ = true;
  for (View* view = superview_; view && !view->needsLayoutBelow_; view = view->superview_) {
    view->needsLayoutBelow_ = true;
  }
  WindowStack::shared().needsFrame();
}

void View::layoutIfNeeded() {
  View* top = this;
  while (top->superview_ && top->superview_->needsLayout_) top = top->superview_;
  top->layoutTree();
}

void View::layoutTree() {
  if (needsLayout_) {
    needsLayout_ = false;
    if (controller_) controller_->viewWillLayoutSubviews();
    layoutSubviews();
    if (controller_) controller_->viewDidLayoutSubviews();
  }
  if (!needsLayoutBelow_) return;
  needsLayoutBelow_ = false;
  if (mask_) mask_->layoutTree();
  const auto views = subviews_;  // layout may take some away
  for (const auto& view : views) view->layoutTree();
}

// Drawing.

void View::setNeedsDisplay() { markArea(); }

QRectF View::extent(bool isSettled) const {
  const Look& look = isSettled ? model_ : shown();
  QRectF area = look.bounds;
  if (clips_) return area;
  area |= model_.bounds;  // a text is drawn for the width that it will have
  for (const auto& view : subviews_) {
    if (view->isHidden_) continue;
    area |= toSuperview(isSettled ? view->model_ : view->shown()).mapRect(view->extent(isSettled));
  }
  return area;
}

void View::markArea() const {
  if (!WindowStack::shared().isPainted()) return;
  const View* root = this;
  for (const View* view = this; view; view = view->superview_) {
    if (view->isHidden_) return;
    root = view;
  }
  if (!root->window()) return;
  QRectF area = extent();
  for (const View* view = this; view; view = view->superview_) {
    area = toSuperview(view->shown()).mapRect(area);
    const View* parent = view->superview_;
    if (parent && parent->clips_) area &= parent->shown().bounds;
    if (area.isEmpty()) return;
  }
  WindowStack::shared().needsPaint(area);
}

QImage View::snapshot(double scale) {
  layoutIfNeeded();
  return ViewPainter::snapshot(*this, scale > 0 ? scale : Phone::shared().scale);
}

// Touches.

void View::setUserInteractionEnabled(bool enabled) { isInteractive_ = enabled; }

bool View::pointInside(const QPointF& point) const {
  const QRectF& area = model_.bounds;
  return point.x() >= area.left() && point.x() < area.right() && point.y() >= area.top() &&
         point.y() < area.bottom();
}

View* View::hitTest(const QPointF& point) {
  if (isHidden_ || !isInteractive_ || model_.alpha < 0.01 || !pointInside(point)) return nullptr;
  for (auto view = subviews_.rbegin(); view != subviews_.rend(); ++view) {
    if ((*view)->isHidden_) continue;
    bool isPossible = false;
    const QTransform inside = toSuperview((*view)->model_).inverted(&isPossible);
    if (!isPossible) continue;
    if (View* found = (*view)->hitTest(inside.map(point))) return found;
  }
  return this;
}

bool View::isIrrevocable() const { return isIrrevocable_ || (superview_ && superview_->isIrrevocable()); }

bool View::standsStill() const {
  // Nobody sees the last point, for which a spring takes nearly half its time.
  constexpr double kSeen = 1;
  for (const View* view = this; view; view = view->superview_) {
    const Look &now = view->shown(), &end = view->model_;
    const QSizeF growth = now.bounds.size() - end.bounds.size();
    const bool moves = (now.center - end.center).manhattanLength() >= kSeen ||
                       std::abs(growth.width()) + std::abs(growth.height()) >= kSeen ||
                       now.transform != end.transform;
    if (moves || now.alpha < end.alpha) return false;
  }
  return true;
}

std::vector<QRectF> View::pressPlaces() const {
  const bool waitsForTap = std::ranges::any_of(gestures_, [](const auto& gesture) {
    const auto* tap = dynamic_cast<const TapGestureRecognizer*>(gesture.get());
    return tap && tap->isEnabled() && tap->numberOfTapsRequired == 1;
  });
  return waitsForTap ? std::vector{model_.bounds} : std::vector<QRectF>();
}

void View::forgetPresses() const {
  WindowStack::shared().dispatcher().forgetPresses(*this);
  WindowStack::shared().keyFocus().forget(*this);
}

void View::addGestureRecognizer(const std::shared_ptr<GestureRecognizer>& recognizer) {
  if (!recognizer || recognizer->view_ == this) return;
  if (recognizer->view_) recognizer->view_->removeGestureRecognizer(recognizer.get());
  recognizer->view_ = this;
  gestures_.push_back(recognizer);
}

void View::removeGestureRecognizer(const GestureRecognizer* recognizer) {
  const auto place = std::find_if(gestures_.begin(), gestures_.end(),
                                  [=](const auto& gesture) { return gesture.get() == recognizer; });
  if (place == gestures_.end()) return;
  const auto gesture = *place;
  gestures_.erase(place);
  gesture->giveUp();
  gesture->view_ = nullptr;
}

Responder* View::nextResponder() const {
  if (controller_) return controller_;
  return superview_;
}

View* View::findFirstResponder() {
  auto first = std::dynamic_pointer_cast<View>(WindowStack::shared().firstResponder());
  return first && first->isDescendantOf(this) ? first.get() : nullptr;
}

bool View::endEditing() {
  View* first = findFirstResponder();
  return !first || first->resignFirstResponder();
}
