#pragma once

#include "platform/views/tree/responder.h"

#include <functional>
#include <QColor>
#include <QImage>
#include <QPainter>
#include <QTransform>
#include <vector>

class GestureRecognizer;
class ViewController;
class Window;
struct Wheel;

// How a view follows a change of size of the view around it. What isn't flexible keeps its size.
enum Autoresizing : unsigned {
  kFlexibleLeftMargin = 1,
  kFlexibleWidth = 2,
  kFlexibleRightMargin = 4,
  kFlexibleTopMargin = 8,
  kFlexibleHeight = 16,
  kFlexibleBottomMargin = 32,
};

// A rectangle of the screen that shows something, takes touches and holds other views. It lives in shared
// pointers (std::make_shared<View>()); the view around it owns it. All measures are points.
//
// Setters take effect at once, also inside animate(); getters, layout and touches use these values, and only
// the picture follows in time.
//
// Geometry is centre, bounds and transform. The frame is computed from them: for a turned view it is the box
// around it, and setting it changes the size. The origin of the bounds scrolls the content.
class View : public Responder {
 public:
  View() = default;
  explicit View(const QRectF& frame);
  ~View() override;

  // Geometry.
  QRectF frame() const;
  virtual void setFrame(const QRectF& frame);
  const QRectF& bounds() const { return model_.bounds; }
  virtual void setBounds(const QRectF& bounds);
  const QPointF& center() const { return model_.center; }
  virtual void setCenter(const QPointF& center);
  const QTransform& transform() const { return model_.transform; }
  virtual void setTransform(const QTransform& transform);
  double width() const { return model_.bounds.width(); }
  double height() const { return model_.bounds.height(); }
  void setAutoresizing(unsigned mask) { autoresizing_ = mask; }

  // The size that the content wants, within the one given. The inherited one answers the present size.
  virtual QSizeF sizeThatFits(const QSizeF& size) const;
  void sizeToFit();  // keeps the upper left corner

  // From these coordinates to another view's, or to the screen's. Views in different windows are fine.
  QPointF convert(const QPointF& point, const View* to) const;
  QRectF convert(const QRectF& rect, const View* to) const;
  QPointF fromScreen(const QPointF& point) const;

  // Look.
  double alpha() const { return model_.alpha; }  // of the whole subtree, as one picture
  virtual void setAlpha(double alpha);
  bool isHidden() const { return isHidden_; }
  virtual void setHidden(bool hidden);
  const QColor& backgroundColor() const { return model_.background; }
  virtual void setBackgroundColor(const QColor& color);
  bool clipsToBounds() const { return clips_; }
  void setClipsToBounds(bool clips);  // to the rounded corners, when there are any
  void setCornerRadius(double radius);
  void setBorder(double width, const QColor& color);  // lies inside the bounds, above the content
  // Only where the mask view, placed in the bounds coordinates of this one, is opaque does this view show.
  const std::shared_ptr<View>& mask() const { return mask_; }
  void setMask(std::shared_ptr<View> mask);
  // Draws the subtree on a surface of its own, so that blend modes reach nothing below it.
  void setIsolated(bool isolated);

  // The tree.
  View* superview() const { return superview_; }
  const std::vector<std::shared_ptr<View>>& subviews() const { return subviews_; }  // back to front
  void addSubview(const std::shared_ptr<View>& view);  // takes it from where it was
  void insertSubview(const std::shared_ptr<View>& view, int index);
  void insertBelow(const std::shared_ptr<View>& view, const View* sibling);
  void insertAbove(const std::shared_ptr<View>& view, const View* sibling);
  void bringSubviewToFront(const View* view);
  void sendSubviewToBack(const View* view);
  void removeFromSuperview();
  bool isDescendantOf(const View* view) const;  // a view is one of itself
  virtual Window* window() const;
  int tag() const { return tag_; }
  void setTag(int tag) { tag_ = tag; }
  View* viewWithTag(int tag);  // this one or the first below it
  // The nearest view of a class around this one; the nearest controller up the responder chain.
  template <class T>
  T* enclosing() const;
  template <class T>
  T* controllerAbove() const;

  // Hooks of the tree. `window` is null when the view has left the screen's windows.
  virtual void didMoveToSuperview() {}
  virtual void didMoveToWindow() {}
  virtual void didAddSubview(View&) {}
  virtual void willRemoveSubview(View&) {}

  // Layout: asked for as often as you like, done once before the next frame. An override calls the inherited
  // one first.
  void setNeedsLayout();
  void layoutIfNeeded();
  virtual void layoutSubviews() {}

  // Drawing. draw() works in bounds coordinates, below the subviews, on the background. It may change pen,
  // brush, font and transform and leave them so; anything else (clip, opacity, blend mode) it puts back. Text
  // is never drawn at a lowered opacity: take a transparent colour.
  void setNeedsDisplay();
  virtual void draw(QPainter&) {}
  // The text that this view itself shows, for tests and for reading aloud.
  virtual QString shownText() const { return {}; }
  // The subtree as a picture, at its target values; scale 0 is the phone's.
  QImage snapshot(double scale = 0);

  // Touches. A view that is hidden, transparent or without interaction gets none, nor does what is in it.
  bool isUserInteractionEnabled() const { return isInteractive_; }
  virtual void setUserInteractionEnabled(bool enabled);
  void setMultipleTouchEnabled(bool enabled) { takesManyTouches_ = enabled; }
  bool isMultipleTouchEnabled() const { return takesManyTouches_; }
  void setExclusiveTouch(bool exclusive) { isExclusive_ = exclusive; }  // no other view is touched meanwhile
  bool isExclusiveTouch() const { return isExclusive_; }
  // A double click counts as one click, except where the caret is and on what steps, types or follows the
  // finger.
  void setTakesEveryClick(bool takes) { takesEveryClick_ = takes; }
  bool takesEveryClick() const { return takesEveryClick_; }
  // A click in it sends something at once. The second one of a slow double click, which began on what stood
  // there before, does not.
  void setIrrevocable(bool isIrrevocable) { isIrrevocable_ = isIrrevocable; }
  bool isIrrevocable() const;
  // False while it slides or fades in, or something around it does: it can't be pressed yet.
  bool standsStill() const;
  // For views that come to show something else: whoever is pressing them, or is about to by keys, didn't mean
  // that.
  void forgetPresses() const;
  // The deepest view at the point, in bounds coordinates; null when there is none.
  virtual View* hitTest(const QPointF& point);
  virtual bool pointInside(const QPointF& point) const;

  const std::vector<std::shared_ptr<GestureRecognizer>>& gestureRecognizers() const { return gestures_; }
  void addGestureRecognizer(const std::shared_ptr<GestureRecognizer>& recognizer);
  void removeGestureRecognizer(const GestureRecognizer* recognizer);
  // Asked before the recognizer's delegate.
  virtual bool gestureRecognizerShouldBegin(GestureRecognizer&) { return true; }
  // Controls answer yes: a tap recognizer on a view around them stays silent when they are touched.
  virtual bool holdsTaps() const { return false; }
  // Seconds for which touches below this view wait for a drag before the touched view hears of them.
  virtual double touchDelay() const { return 0; }
  // True when the turn was used.
  virtual bool wheelTurned(const Wheel&) { return false; }

  // For keys and pointer, see KeyFocus. What can be pressed in this view itself, in bounds coordinates: all
  // of a control or of a view that waits for a tap, each link of a text. Later ones lie on earlier ones.
  virtual std::vector<QRectF> pressPlaces() const;
  // An arrow, Page Up or Down, Home or End: a list goes to another row, a text scrolls, a slider slides.
  // False when that leads nowhere.
  virtual bool walk(Qt::Key) { return false; }

  Responder* nextResponder() const override;
  ViewController* controller() const { return controller_; }  // whose view this is; mostly null
  // The first responder in this subtree, if it is here; taking the keyboard away from it.
  View* findFirstResponder();
  bool endEditing();

 protected:
  // For values of a subclass that move in an animation. `step` is called with 0 to 1 while the animation
  // runs, and once with 1 at the end; outside of animations at once with 1. It sets what is shown and asks
  // for display:
  //   value_ = value;
  //   animateShown(kFirstOwnProperty, [this, from = shownValue_, value](double part) {
  //     shownValue_ = from + (value - from) * part;
  //     setNeedsDisplay();
  //   });
  static constexpr int kFirstOwnProperty = 16;
  void animateShown(int property, std::function<void(double)> step);

  // Moves the origin of the bounds at once; a change of size that is under way goes on.
  void scrollBounds(const QPointF& origin);

  // Called when the size of the bounds has changed, after the flexible subviews have followed.
  virtual void sizeDidChange(const QSizeF& /*old*/) {}

 private:
  friend class Animator;
  friend class Screen;
  friend class ViewController;
  friend class ViewPainter;
  friend class Window;
  friend class WindowStack;

  struct Look {
    QPointF center;
    QRectF bounds;
    QTransform transform;
    double alpha = 1;
    double cornerRadius = 0;
    QColor background = Qt::transparent;
  };
  enum Property { kCenter, kBounds, kTransform, kAlpha, kCornerRadius, kBackground };

  const Look& shown() const { return shown_ ? *shown_ : model_; }
  static QTransform toSuperview(const Look& look);
  QTransform toScreen() const;
  QTransform shownToScreen() const;
  template <class T>
  void change(Property property, T Look::*member, const T& value);
  void resizeSubviews(const QSizeF& old);
  void attach(const std::shared_ptr<View>& view, size_t index);
  void announceLeaving();  // to the controllers of this subtree, while it is still there
  void moveToWindow(Window* window);
  void markArea() const;                        // the area of the subtree, as it is shown now, needs painting
  QRectF extent(bool isSettled = false) const;  // what the subtree covers, in bounds coordinates
  void layoutTree();

  Look model_;
  std::unique_ptr<Look> shown_;  // only while something moves
  View* superview_ = nullptr;
  std::vector<std::shared_ptr<View>> subviews_;
  std::vector<std::shared_ptr<GestureRecognizer>> gestures_;
  std::shared_ptr<View> mask_;
  ViewController* controller_ = nullptr;
  QColor borderColor_ = Qt::black;
  double borderWidth_ = 0;
  int tag_ = 0;
  int runs_ = 0;  // animations under way on this view
  unsigned autoresizing_ = 0;
  bool isHidden_ = false;
  bool clips_ = false;
  bool isIsolated_ = false;
  bool isInteractive_ = true;
  bool takesManyTouches_ = false;
  bool isExclusive_ = false;
  bool takesEveryClick_ = false;
  bool isIrrevocable_ = false;
  bool needsLayout_ = true;
  bool needsLayoutBelow_ = true;
};

template <class T>
T* View::enclosing() const {
  for (View* view = superview_; view; view = view->superview_) {
    if (auto found = dynamic_cast<T*>(view)) return found;
  }
  return nullptr;
}

template <class T>
T* View::controllerAbove() const {
  for (Responder* next = nextResponder(); next; next = next->nextResponder()) {
    if (auto found = dynamic_cast<T*>(next)) return found;
  }
  return nullptr;
}
