#include "platform/views/scrolling/scroll_view.h"

#include "platform/base/clock.h"
#include "platform/views/motion/animation.h"
#include "platform/views/touches/pan_gesture_recognizer.h"
#include "platform/views/touches/pinch_gesture_recognizer.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/phone.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kAnimationSeconds = 0.3;
constexpr double kFlick = 250;    // points a second that turn a page
constexpr double kCrawl = 40;     // points a second below which content counts as resting
constexpr double kPageTurn = 30;  // points of a wheel, half a notch
constexpr double kArrow = 60, kPagePart = 0.9;
constexpr double kWheelQuiet = 0.15;  // seconds after which a wheel has been let go

double& part(QPointF& point, int axis) { return axis == 0 ? point.rx() : point.ry(); }
double part(const QPointF& point, int axis) { return axis == 0 ? point.x() : point.y(); }

// Text that stops between two pixels is blurred.
double aligned(double position) {
  const double scale = Phone::shared().scale;
  return std::round(position * scale) / scale;
}

}  // namespace

// A recognizer hears of a finger at once, the touched view perhaps only after a delay.
class ScrollView::Pan final : public PanGestureRecognizer {
 public:
  explicit Pan(ScrollView& scroll) : scroll_(scroll) {}

 protected:
  void touchesBegan(Touch& touch) override {
    PanGestureRecognizer::touchesBegan(touch);
    if (touch.view() == &scroll_ && !touch.isStray()) scroll_.catchContent();
  }
  // The view never hears of a finger that another one around it has taken at once.
  void reset() override {
    PanGestureRecognizer::reset();
    if (view()) scroll_.release();
  }

 private:
  ScrollView& scroll_;
};

ScrollView::ScrollView() : ScrollView(QRectF()) {}

ScrollView::ScrollView(const QRectF& frame)
    : View(frame),
      pan_(std::make_shared<Pan>(*this)),
      pinch_(std::make_shared<PinchGestureRecognizer>()),
      gestures_(std::make_shared<GestureDelegate>()) {
  setClipsToBounds(true);
  gestures_->shouldRecognizeSimultaneously = [this](GestureRecognizer& one, GestureRecognizer& other) {
    return one.view() == this && other.view() == this;
  };
  pan_->delegate = gestures_;
  pinch_->delegate = gestures_;
  pan_->addAction([this](GestureRecognizer&) { panned(*pan_); });
  pinch_->addAction([this](GestureRecognizer&) { zoom_.pinched(*pinch_); });
  addGestureRecognizer(pan_);
  addGestureRecognizer(pinch_);
}

ScrollView::~ScrollView() = default;

// Geometry.

ScrollMotion::Range ScrollView::range(Axis axis) const {
  const double before = axis == kX ? contentInset_.left() : contentInset_.top();
  const double after = axis == kX ? contentInset_.right() : contentInset_.bottom();
  const double size = axis == kX ? contentSize_.width() : contentSize_.height();
  return {-before, std::max(-before, size + after - length(axis))};
}

QPointF ScrollView::restingOffset(const QPointF& offset) const {
  return {range(kX).clamp(offset.x()), range(kY).clamp(offset.y())};
}

bool ScrollView::canScroll(Axis axis) const {
  const auto [lowest, highest] = range(axis);
  return isScrollEnabled_ && (highest > lowest || (bounces_ && alwaysBounces_[axis]));
}

bool ScrollView::isAtEdge(Axis axis, double direction) const {
  const auto [lowest, highest] = range(axis);
  const double offset = part(contentOffset(), axis);
  return direction < 0 ? offset <= lowest : offset >= highest;
}

ScrollView::Axis ScrollView::mainAxis(const QPointF& direction) const {
  return std::abs(direction.x()) > std::abs(direction.y()) ? kX : kY;
}

bool ScrollView::hasOuter(const std::function<bool(ScrollView&)>& test) const {
  for (auto outer = enclosing<ScrollView>(); outer; outer = outer->enclosing<ScrollView>()) {
    if (test(*outer)) return true;
  }
  return false;
}

bool ScrollView::leavesToOuter(Axis axis, double direction) const {
  return isAtEdge(axis, direction) && hasOuter([=](ScrollView& outer) {
           return outer.canScroll(axis) && !outer.isAtEdge(axis, direction);
         });
}

void ScrollView::setContentSize(const QSizeF& size) {
  if (contentSize_ == size) return;
  contentSize_ = size;
  limitsDidChange();
}

void ScrollView::setContentInset(const QMarginsF& inset) {
  if (contentInset_ == inset) return;
  contentInset_ = inset;
  // Nothing moves, but whoever changes it with an animation counts on its time.
  if (isAnimating()) animateShown(kInset, [](double) {});
  limitsDidChange();
}

void ScrollView::sizeDidChange(const QSizeF&) { limitsDidChange(); }

void ScrollView::limitsDidChange() {
  isOutdated_ = phase_ == Phase::kDecelerating || phase_ == Phase::kAnimating;
  if (phase_ != Phase::kResting) return;
  const QPointF inside = notBeyondEnd(contentOffset());
  if (inside != contentOffset()) setContentOffset(inside);
}

QPointF ScrollView::notBeyondEnd(const QPointF& offset) const {
  const QPointF end(std::max(0.0, contentSize_.width() + contentInset_.right() - width()),
                    std::max(0.0, contentSize_.height() + contentInset_.bottom() - height()));
  return {std::min(offset.x(), end.x()), std::min(offset.y(), end.y())};
}

void ScrollView::setScrollEnabled(bool enabled) {
  isScrollEnabled_ = enabled;
  pan_->setEnabled(enabled);
}

void ScrollView::scrollRectToVisible(const QRectF& rect, bool animated) {
  const QRectF view = bounds().marginsRemoved(contentInset_);
  const auto nearest = [](double offset, double from, double to, double first, double last) {
    if (first < from || last - first > to - from) return offset + first - from;
    return last > to ? offset + last - to : offset;
  };
  // Pages are turned whole.
  const auto page = [](double middle, double length) { return std::floor(middle / length) * length; };
  const QPointF target = restingOffset(
      isPaging_
          ? QPointF(page(rect.center().x(), width()), page(rect.center().y(), height()))
          : QPointF(nearest(contentOffset().x(), view.left(), view.right(), rect.left(), rect.right()),
                    nearest(contentOffset().y(), view.top(), view.bottom(), rect.top(), rect.bottom())));
  if (target != contentOffset()) setContentOffset(target, animated);
}

// The offset.

void ScrollView::setBounds(const QRectF& bounds) {
  View::setBounds({contentOffset(), bounds.size()});
  setContentOffset(bounds.topLeft());
}

void ScrollView::place(const QPointF& offset) {
  if (offset == contentOffset()) return;
  scrollBounds(offset);
  setNeedsLayout();
  indicators_.follow(*this);
  offsetDidChange();
  const bool wasReporting = std::exchange(isReporting_, true);
  withoutAnimation([this] {
    ask(delegate_, &ScrollDelegate::didScroll, *this);
    if (offsetObserver) offsetObserver(*this);
  });
  isReporting_ = wasReporting;
}

void ScrollView::setContentOffset(const QPointF& offset, bool animated) {
  ++animation_;
  animationEnd_.reset();
  if (isAnimating()) {
    stop();
    animationEnd_ = offset;
    animateShown(kOffset, [this, run = animation_, from = contentOffset(), offset](double part) {
      if (run != animation_) return;
      if (part >= 1) animationEnd_.reset();
      place(part < 1 ? from + (offset - from) * part : offset);
    });
    return;
  }
  if (animated) {
    if (phase_ == Phase::kDecelerating || (isDragging() && !isEnding_)) stop();
    move(Phase::kAnimating, {ScrollMotion::glide(contentOffset().x(), offset.x(), kAnimationSeconds),
                             ScrollMotion::glide(contentOffset().y(), offset.y(), kAnimationSeconds)});
    return;
  }
  // Whoever puts the offset right while hearing of it doesn't want to end the movement.
  if (!isReporting_ && phase_ != Phase::kDragging) stop();
  place(offset);
  if (!isReporting_ && phase_ == Phase::kDragging) rebasePull();
}

void ScrollView::shiftContentOffset(const QPointF& by) {
  pull_ += by;
  dragStart_ += by;
  if (motions_) motions_ = {(*motions_)[kX].shifted(by.x()), (*motions_)[kY].shifted(by.y())};
  if (phase_ == Phase::kAnimating) isOutdated_ = true;  // its target has moved, but not the end
  place(contentOffset() + by);
}

// Movement.

void ScrollView::move(Phase phase, const Motions& motions) {
  phase_ = phase;
  motions_ = motions;
  isOutdated_ = false;
  beyond_ = contentOffset() - restingOffset(contentOffset());
  start_ = Clock::shared().uptime();
  if (!ticker_.isRunning()) ticker_.start([this](double uptime) { tick(uptime); });
}

QPointF ScrollView::velocity() const {
  if (!motions_) return {};
  const double passed = Clock::shared().uptime() - start_;
  return {(*motions_)[kX].velocityAt(passed), (*motions_)[kY].velocityAt(passed)};
}

QPointF ScrollView::destination() const {
  return motions_ ? QPointF((*motions_)[kX].target(), (*motions_)[kY].target()) : contentOffset();
}

void ScrollView::tick(double uptime) {
  const auto kept = ref(this);
  if (isOutdated_ && phase_ == Phase::kDecelerating) {
    QPointF speed = velocity();
    // What was on its way home from beyond an edge isn't thrown on when that edge has moved away.
    for (Axis axis : {kX, kY}) {
      if (part(beyond_, axis) * part(speed, axis) < 0) part(speed, axis) = 0;
    }
    move(phase_, {runOut(kX, speed.x()), runOut(kY, speed.y())});
  }
  const double passed = uptime - start_;
  const Motions motions = *motions_;
  const bool isOver = passed >= motions[kX].duration() && passed >= motions[kY].duration();
  QPointF next(motions[kX].positionAt(passed), motions[kY].positionAt(passed));
  if (!isOver || phase_ == Phase::kDecelerating) next = {aligned(next.x()), aligned(next.y())};
  if (isOver && phase_ == Phase::kDecelerating) next = restingOffset(next);
  if (isOutdated_ && phase_ == Phase::kAnimating) next = notBeyondEnd(next);  // its target may lie there now
  const double start = start_;
  beyond_ = next - restingOffset(next);
  place(next);
  if (!motions_ || start != start_) return;  // whoever heard of it has sent it elsewhere
  if (phase_ == Phase::kTurning) {
    if (uptime - lastWheel_ > kWheelQuiet && (isOver || next != restingOffset(next))) endDragging({});
  } else if (isOver) {
    stop();
  }
}

void ScrollView::stop() {
  const Phase ended = std::exchange(phase_, Phase::kResting);
  motions_.reset();
  ticker_.stop();
  indicators_.fade();
  switch (ended) {
    case Phase::kResting:
      break;
    case Phase::kDragging:
    case Phase::kTurning:
      ask(delegate_, &ScrollDelegate::didEndDragging, *this, false);
      break;
    case Phase::kDecelerating:
      ask(delegate_, &ScrollDelegate::didEndDecelerating, *this);
      break;
    case Phase::kAnimating:
      ask(delegate_, &ScrollDelegate::didEndScrollingAnimation, *this);
      break;
  }
}

void ScrollView::didMoveToWindow() {
  if (window() || !motions_) return;
  place(phase_ == Phase::kTurning ? restingOffset(contentOffset()) : destination());
  stop();
}

// Dragging.

QPointF ScrollView::pulledOffset() const {
  QPointF offset = pull_;
  for (Axis axis : {kX, kY}) {
    const double inside = range(axis).clamp(part(pull_, axis));
    const double beyond = bounces_ ? rubberBand(part(pull_, axis) - inside, length(axis)) : 0;
    part(offset, axis) = isDragged_[axis] ? aligned(inside + beyond) : part(contentOffset(), axis);
  }
  return offset;
}

void ScrollView::rebasePull() {
  const QPointF inside = restingOffset(contentOffset());
  const QPointF beyond = contentOffset() - inside;
  pull_ = inside + QPointF(rubberBandPull(beyond.x(), width()), rubberBandPull(beyond.y(), height()));
}

void ScrollView::beginDragging(Phase phase, const QPointF& direction) {
  const QPointF target = std::exchange(caught_, std::nullopt).value_or(destination());
  stop();
  phase_ = phase;
  isDragged_ = {canScroll(kX), canScroll(kY)};
  if (isDirectional_ && isDragged_[kX] && isDragged_[kY])
    isDragged_[mainAxis(direction) == kX ? kY : kX] = false;
  dragStart_ = contentOffset();
  for (Axis axis : {kX, kY})
    part(dragPage_, axis) = std::round(part(target, axis) / std::max(1.0, length(axis)));
  rebasePull();
  indicators_.show(*this);
  ask(delegate_, &ScrollDelegate::willBeginDragging, *this);
}

void ScrollView::dragBy(const QPointF& way) {
  pull_ -= way;
  place(pulledOffset());
}

double ScrollView::pageAfter(Axis axis, double velocity) const {
  const double offset = part(contentOffset(), axis);
  const double moved = offset - part(dragStart_, axis);
  double page = std::round(offset / std::max(1.0, length(axis)));
  if (std::abs(velocity) > kFlick) {
    page = part(dragPage_, axis);
    if (moved * velocity > 0) page += std::copysign(1, velocity);
  }
  return range(axis).clamp(page * length(axis));
}

QPointF ScrollView::naturalTarget(const QPointF& velocity) const {
  QPointF target;
  for (Axis axis : {kX, kY}) {
    const double offset = part(contentOffset(), axis);
    const ScrollMotion::Range limits = range(axis);
    part(target, axis) =
        isPaging_ ? pageAfter(axis, part(velocity, axis))
        : limits.contains(offset)
            ? limits.clamp(aligned(ScrollMotion::restingPosition(offset, part(velocity, axis), rate_)))
            : limits.clamp(offset);
  }
  return target;
}

ScrollMotion ScrollView::runOut(Axis axis, double velocity) const {
  const double offset = part(contentOffset(), axis);
  if (!isPaging_) return ScrollMotion::fling(offset, velocity, rate_, range(axis), bounces_);
  const double page = pageAfter(axis, velocity);
  // Not so fast that it would shoot past the page.
  const double most = ScrollMotion::kPageStiffness * std::abs(page - offset);
  return ScrollMotion::spring(offset, std::clamp(velocity, -most, most), page, ScrollMotion::kPageStiffness);
}

void ScrollView::endDragging(QPointF velocity) {
  const bool wasTurned = phase_ == Phase::kTurning;
  for (Axis axis : {kX, kY}) {
    if (!isDragged_[axis]) part(velocity, axis) = 0;
  }
  const QPointF natural = naturalTarget(velocity);
  QPointF target = natural;
  isEnding_ = true;
  ask(delegate_, &ScrollDelegate::willEndDragging, *this, velocity / 1000, target);
  isEnding_ = false;
  if (phase_ == Phase::kAnimating) {  // the delegate has sent it somewhere
    ask(delegate_, &ScrollDelegate::didEndDragging, *this, false);
    return;
  }
  if (!isDragging()) return;
  const bool willDecelerate = target != contentOffset();
  phase_ = Phase::kResting;
  motions_.reset();
  ask(delegate_, &ScrollDelegate::didEndDragging, *this, willDecelerate);
  if (phase_ != Phase::kResting) return;
  if (!willDecelerate) {
    ticker_.stop();
    indicators_.fade();
    return;
  }
  ask(delegate_, &ScrollDelegate::willBeginDecelerating, *this);
  Motions motions{runOut(kX, velocity.x()), runOut(kY, velocity.y())};
  for (Axis axis : {kX, kY}) {
    const double offset = part(contentOffset(), axis);
    // Home from beyond an edge as quickly as it went there: the pointer is on the row that is clicked next.
    if (wasTurned)
      motions[axis] =
          ScrollMotion::spring(offset, 0, range(axis).clamp(offset), ScrollMotion::kWheelStiffness);
    if (part(target, axis) == part(natural, axis)) continue;
    motions[axis] = ScrollMotion::flingTo(offset, part(velocity, axis), part(target, axis), range(axis));
  }
  move(Phase::kDecelerating, motions);
}

void ScrollView::panned(PanGestureRecognizer& pan) {
  const auto kept = ref(this);
  switch (pan.state()) {
    case GestureRecognizer::kBegan:
      way_ = {};
      beginDragging(Phase::kDragging, pan.velocity(this));
      [[fallthrough]];
    case GestureRecognizer::kChanged: {
      const QPointF way = pan.translation(this);
      const QPointF step = way - std::exchange(way_, way);
      if (phase_ == Phase::kDragging && !zoom_.isPinching()) dragBy(step);
      break;
    }
    default:
      if (phase_ != Phase::kDragging) break;
      endDragging(pan.state() == GestureRecognizer::kEnded ? -pan.velocity(this) : QPointF());
  }
}

bool ScrollView::gestureRecognizerShouldBegin(GestureRecognizer& recognizer) {
  if (&recognizer == pinch_.get()) return zoom_.isPossible();
  if (&recognizer != pan_.get()) return true;
  const QPointF way = pan_->translation(this);
  const Axis axis = mainAxis(way);
  return canScroll(axis) && !leavesToOuter(axis, -part(way, axis));
}

// A touch on content that runs stops it and does nothing else, and none reaches content that is being sent
// somewhere.
View* ScrollView::hitTest(const QPointF& point) {
  View* found = View::hitTest(point);
  const QPointF speed = velocity();
  const bool runs = phase_ == Phase::kAnimating ||
                    (phase_ == Phase::kDecelerating && std::hypot(speed.x(), speed.y()) > kCrawl);
  return found && runs ? this : found;
}

void ScrollView::catchContent() {
  if (phase_ != Phase::kDecelerating) return;
  caught_ = destination();
  stop();
}

void ScrollView::touchesEnded(Touch&) { release(); }
void ScrollView::touchesCancelled(Touch&) { release(); }

// A finger that has caught the content goes without having dragged it.
void ScrollView::release() {
  if (!std::exchange(caught_, std::nullopt) || phase_ != Phase::kResting) return;
  if (naturalTarget({}) != contentOffset()) move(Phase::kDecelerating, {runOut(kX, 0), runOut(kY, 0)});
}

bool ScrollView::isTracking() const { return pan_->numberOfTouches() > 0; }

// Wheel and touch pad.

bool ScrollView::wheelTurned(const Wheel& wheel) {
  if (wheel.magnification != 1) return zoom_.wheelTurned(wheel);
  const bool isMine = isDragging() && !isTracking();
  if (wheel.phase == Wheel::Phase::kEnded) {
    // Fingers that rested before they were lifted throw nothing.
    const bool rested = Clock::shared().uptime() - lastWheel_ > kWheelQuiet;
    if (isMine) endDragging(rested ? QPointF() : -wheelVelocity_);
    return isMine;
  }
  QPointF delta = wheel.delta;
  // A strip that nothing around it scrolls takes the one wheel that most mice have.
  const bool isSideways = wheel.phase == Wheel::Phase::kNone && mainAxis(delta) == kY && !canScroll(kY) &&
                          canScroll(kX) && !hasOuter([](ScrollView& outer) { return outer.canScroll(kY); });
  if (isSideways) delta = {delta.y(), 0};
  const Axis axis = mainAxis(delta);
  // We throw the content ourselves; what the touch pad sends after its end is only swallowed.
  if (wheel.phase == Wheel::Phase::kMomentum) return canScroll(axis);
  if (delta.isNull()) return isMine;
  if (!isMine) {
    const double direction = -part(delta, axis);
    if (!canScroll(axis) || isTracking() || leavesToOuter(axis, direction)) return false;
    if (hasOuter([](ScrollView& outer) { return outer.isDragging(); })) return false;
    if (isPaging_ && wheel.phase == Wheel::Phase::kNone) {
      turnPage(axis, direction);
      return true;
    }
    if (!bounces_ && isAtEdge(axis, direction)) return false;
  }
  if (wheel.phase == Wheel::Phase::kNone) {
    turn(delta);
  } else {
    slide(delta);
  }
  return true;
}

// An arrow is a notch of the wheel, but pages turn whole.
bool ScrollView::walk(Qt::Key key) {
  const bool isAcross = key == Qt::Key_Left || key == Qt::Key_Right;
  const bool isArrow = isAcross || key == Qt::Key_Up || key == Qt::Key_Down;
  const bool isToEnd = key == Qt::Key_Home || key == Qt::Key_End;
  const bool isBack =
      key == Qt::Key_Left || key == Qt::Key_Up || key == Qt::Key_PageUp || key == Qt::Key_Home;
  const auto [lowest, highest] = range(kY);
  const Axis axis = isAcross || (!isArrow && highest <= lowest) ? kX : kY;
  const double way = isToEnd     ? std::max(contentSize_.width(), contentSize_.height())
                     : isPaging_ ? length(axis)
                     : isArrow   ? kArrow
                                 : length(axis) * kPagePart;
  const QPointF from = destination();
  QPointF target = from;
  part(target, axis) += isBack ? -way : way;
  target = restingOffset(target);
  if (!isScrollEnabled_ || target == from) return false;
  setContentOffset(target, true);
  return true;
}

// Two fingers on a touch pad drag like one on the screen.
void ScrollView::slide(const QPointF& way) {
  const double now = Clock::shared().uptime();
  if (!isDragging()) {
    beginDragging(Phase::kDragging, way);
    wheelVelocity_ = {};
    lastWheel_ = now;
  }
  const double passed = now - std::exchange(lastWheel_, now);
  if (passed > 0)
    wheelVelocity_ = passed > kWheelQuiet ? QPointF() : wheelVelocity_ * 0.5 + way / passed * 0.5;
  dragBy(way);
}

// The content glides after the notches of a wheel. Only a turn that starts at an edge pulls beyond it: a list
// that is wheeled up to its top doesn't refresh by accident.
void ScrollView::turn(const QPointF& way) {
  const QPointF speed = velocity();
  if (!isDragging()) {
    beginDragging(Phase::kTurning, way);
    const Axis axis = mainAxis(way);
    mayTurnBeyond_ = isAtEdge(axis, -part(way, axis));
  }
  lastWheel_ = Clock::shared().uptime();
  pull_ -= way;
  if (!mayTurnBeyond_) pull_ = restingOffset(pull_);
  const QPointF target = pulledOffset();
  const double passed = lastWheel_ - start_;
  const auto glide = [&](Axis axis) {
    // A touch pad may turn the wheel several times a frame, and the offset is that of the last one.
    const double from = motions_ ? (*motions_)[axis].positionAt(passed) : part(contentOffset(), axis);
    const double to = part(target, axis);
    // Whatever it was doing, it doesn't shoot past the place and come back.
    const double most = ScrollMotion::kWheelStiffness * std::abs(to - from);
    return ScrollMotion::spring(from, std::clamp(part(speed, axis), -most, most), to,
                                ScrollMotion::kWheelStiffness);
  };
  move(Phase::kTurning, {glide(kX), glide(kY)});
}

void ScrollView::turnPage(Axis axis, double direction) {
  const double now = Clock::shared().uptime();
  if (now - std::exchange(lastWheel_, now) >= kWheelQuiet) turned_ = 0;
  // One page a turn, and none for the slightest touch of a touch pad.
  const double before = std::exchange(turned_, turned_ + direction);
  if (std::abs(before) >= kPageTurn || std::abs(turned_) < kPageTurn) return;
  QPointF way;
  part(way, axis) = -std::copysign(1, direction);
  beginDragging(Phase::kDragging, way);
  dragBy(way);
  endDragging(way * -1000);
}
