#pragma once

#include "platform/base/delegate.h"
#include "platform/views/motion/frame_ticker.h"
#include "platform/views/scrolling/scroll_indicators.h"
#include "platform/views/scrolling/scroll_motion.h"
#include "platform/views/scrolling/scroll_zoom.h"
#include "platform/views/tree/view.h"

#include <array>
#include <optional>
#include <QMarginsF>

struct GestureDelegate;
class PanGestureRecognizer;
class PinchGestureRecognizer;
class ScrollView;

// Where a row or an item comes to stand; kNone: in view, by the shortest way.
enum class ScrollPosition { kNone, kTop, kMiddle, kBottom };

// What a scroll view tells and asks; empty members are left out.
struct ScrollDelegate {
  // After every change of the offset, changes by the program included.
  std::function<void(ScrollView&)> didScroll;
  std::function<void(ScrollView&)> willBeginDragging;
  // `velocity` is in points a millisecond, positive where the offset grows. `target` is where the content
  // will come to rest; it may be changed.
  std::function<void(ScrollView&, const QPointF& velocity, QPointF& target)> willEndDragging;
  std::function<void(ScrollView&, bool willDecelerate)> didEndDragging;
  std::function<void(ScrollView&)> willBeginDecelerating;
  std::function<void(ScrollView&)> didEndDecelerating;
  // After an animated setContentOffset() and its like, also when a touch has stopped it.
  std::function<void(ScrollView&)> didEndScrollingAnimation;

  std::function<View*(ScrollView&)> viewForZooming;  // without it nothing zooms
  std::function<void(ScrollView&, View*)> willBeginZooming;
  std::function<void(ScrollView&)> didZoom;
  std::function<void(ScrollView&, View*, double scale)> didEndZooming;
};

// Shows a part of a larger content and lets the user drag and throw it. The content lies in the subviews; the
// content offset is the origin of the bounds.
//
// Size, inset and offset are independent: setting an inset moves nothing. They meet when a drag ends, for
// then the content comes to rest within size and inset as they are after the delegate has heard of the end.
//
// The mouse wheel and the touch pad drag as well, with the same calls to the delegate.
class ScrollView : public View {
 public:
  ScrollView();
  explicit ScrollView(const QRectF& frame);
  ~ScrollView() override;

  void setDelegate(std::weak_ptr<ScrollDelegate> delegate) { delegate_ = std::move(delegate); }
  const std::weak_ptr<ScrollDelegate>& delegate() const { return delegate_; }

  // Hears of every new offset as well, for somebody beside the delegate.
  std::function<void(ScrollView&)> offsetObserver;

  QPointF contentOffset() const { return bounds().topLeft(); }
  // Where it will be once nothing moves by itself any more.
  QPointF destination() const;
  // Where the animate() that moves it will leave it. Frames and transforms are there at once.
  QPointF animatedOffset() const { return animationEnd_.value_or(contentOffset()); }
  // Ends what moves by itself; a finger that drags goes on from there. Inside animate() the offset moves with
  // that timing, step by step, so that cells come and go as they do under a finger.
  void setContentOffset(const QPointF& offset, bool animated = false);
  // The content has grown or shrunk above what is shown: the offset follows, and so do drags and flings.
  void shiftContentOffset(const QPointF& by);
  const QSizeF& contentSize() const { return contentSize_; }
  // Content that has become too short for the offset is pulled into view; above the top nothing moves.
  void setContentSize(const QSizeF& size);
  const QMarginsF& contentInset() const { return contentInset_; }
  void setContentInset(const QMarginsF& inset);
  // Scrolls as little as possible; not at all when it is in view.
  void scrollRectToVisible(const QRectF& rect, bool animated);

  bool isScrollEnabled() const { return isScrollEnabled_; }
  void setScrollEnabled(bool enabled);
  void setPagingEnabled(bool enabled) { isPaging_ = enabled; }
  // Whether it can be pulled beyond its edges; with "always" also where all of the content is in view.
  void setBounces(bool bounces) { bounces_ = bounces; }
  void setAlwaysBounceVertical(bool always) { alwaysBounces_[kY] = always; }
  void setAlwaysBounceHorizontal(bool always) { alwaysBounces_[kX] = always; }
  // A drag keeps to the direction in which it began.
  void setDirectionalLockEnabled(bool locked) { isDirectional_ = locked; }
  void setShowsVerticalIndicator(bool shows) { indicators_.isWanted[kY] = shows; }
  void setShowsHorizontalIndicator(bool shows) { indicators_.isWanted[kX] = shows; }
  void setDecelerationRate(double rate) { rate_ = rate; }  // ScrollMotion::kNormalRate or kFastRate

  bool isTracking() const;  // a finger is down
  bool isDragging() const { return phase_ == Phase::kDragging || phase_ == Phase::kTurning; }
  bool isDecelerating() const { return phase_ == Phase::kDecelerating; }

  double zoomScale() const { return zoom_.scale(); }
  // Around the middle of what is in view.
  void setZoomScale(double scale, bool animated = false) { zoom_.setScale(scale, animated); }
  double minimumZoomScale() const { return zoom_.minimum; }
  void setMinimumZoomScale(double scale) { zoom_.minimum = scale; }
  void setMaximumZoomScale(double scale) { zoom_.maximum = scale; }
  // `rect` is in the coordinates of the zoomed view.
  void zoomToRect(const QRectF& rect, bool animated) { zoom_.showRect(rect, animated); }
  bool isZooming() const { return zoom_.isPinching(); }

  const std::shared_ptr<PanGestureRecognizer>& panGestureRecognizer() const { return pan_; }

  // The nearest offset at which the content can come to rest.
  QPointF restingOffset(const QPointF& offset) const;

  void setBounds(const QRectF& bounds) override;
  View* hitTest(const QPointF& point) override;
  void touchesBegan(Touch&) override {}
  void touchesMoved(Touch&) override {}
  void touchesEnded(Touch& touch) override;
  void touchesCancelled(Touch& touch) override;
  double touchDelay() const override { return isScrollEnabled_ ? 0.15 : 0; }
  bool gestureRecognizerShouldBegin(GestureRecognizer& recognizer) override;
  bool wheelTurned(const Wheel& wheel) override;
  std::vector<QRectF> pressPlaces() const override { return {}; }  // whoever waits for taps lies behind it
  bool walk(Qt::Key key) override;
  void didMoveToWindow() override;

 protected:
  static constexpr int kFirstOwnProperty = View::kFirstOwnProperty + 2;
  // After every change of the offset, before the delegate hears of it.
  virtual void offsetDidChange() {}
  void sizeDidChange(const QSizeF& old) override;

 private:
  static constexpr int kOffset = View::kFirstOwnProperty;
  static constexpr int kInset = kOffset + 1;
  enum Axis { kX, kY };
  enum class Phase {
    kResting,
    kDragging,      // by a finger, or two on a touch pad
    kTurning,       // by a wheel with notches
    kDecelerating,  // thrown, or on the way home
    kAnimating,     // sent by the program
  };
  class Pan;
  using Motions = std::array<ScrollMotion, 2>;

  ScrollMotion::Range range(Axis axis) const;
  double length(Axis axis) const { return axis == kX ? width() : height(); }
  bool canScroll(Axis axis) const;
  // Whether it stands at the end towards which the content offset would grow (or shrink).
  bool isAtEdge(Axis axis, double direction) const;
  Axis mainAxis(const QPointF& direction) const;
  bool hasOuter(const std::function<bool(ScrollView&)>& test) const;
  // The drag is for a scroll view around this one, which stands at its edge already.
  bool leavesToOuter(Axis axis, double direction) const;

  void limitsDidChange();
  QPointF notBeyondEnd(const QPointF& offset) const;

  void panned(PanGestureRecognizer& pan);
  void beginDragging(Phase phase, const QPointF& direction);
  void dragBy(const QPointF& way);
  void endDragging(QPointF velocity);
  QPointF pulledOffset() const;
  void rebasePull();
  double pageAfter(Axis axis, double velocity) const;
  QPointF naturalTarget(const QPointF& velocity) const;
  ScrollMotion runOut(Axis axis, double velocity) const;
  void catchContent();
  void release();

  void slide(const QPointF& way);
  void turn(const QPointF& way);
  void turnPage(Axis axis, double direction);

  void move(Phase phase, const Motions& motions);
  void tick(double uptime);
  QPointF velocity() const;
  // Ends what moves by itself and reports it.
  void stop();
  void place(const QPointF& offset);

  std::weak_ptr<ScrollDelegate> delegate_;
  std::shared_ptr<PanGestureRecognizer> pan_;
  std::shared_ptr<PinchGestureRecognizer> pinch_;
  std::shared_ptr<GestureDelegate> gestures_;
  ScrollIndicators indicators_;
  ScrollZoom zoom_{*this};

  QSizeF contentSize_;
  QMarginsF contentInset_;
  double rate_ = ScrollMotion::kNormalRate;
  std::array<bool, 2> alwaysBounces_{};
  bool isScrollEnabled_ = true;
  bool isPaging_ = false;
  bool bounces_ = true;
  bool isDirectional_ = false;

  Phase phase_ = Phase::kResting;
  FrameTicker ticker_;
  std::optional<Motions> motions_;
  double start_ = 0;         // uptime
  bool isOutdated_ = false;  // the limits have changed under way
  QPointF beyond_;           // how far outside of them it was before
  int animation_ = 0;        // counts what sets the offset: only the last animate() may move it
  std::optional<QPointF> animationEnd_;
  bool isReporting_ = false;  // the delegate is hearing of a new offset
  bool isEnding_ = false;     // it is hearing of the end of a drag

  QPointF pull_;  // where a drag would put the offset if the edges didn't yield
  QPointF dragStart_;
  std::optional<QPointF> caught_;  // where the content was going that a finger stopped
  QPointF dragPage_;               // the page, by axis, from which the drag left
  QPointF way_;                    // how much of the recognizer's translation has been used
  std::array<bool, 2> isDragged_{};
  double lastWheel_ = 0;
  double turned_ = 0;  // by the wheel, since it last rested
  QPointF wheelVelocity_;
  bool mayTurnBeyond_ = false;
};
