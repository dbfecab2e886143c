#pragma once

#include <QRectF>

class PinchGestureRecognizer;
class ScrollView;
class View;
struct Wheel;

// The zooming side of a scroll view: it scales the view that the delegate names and keeps the content size
// equal to that view's frame.
class ScrollZoom {
 public:
  explicit ScrollZoom(ScrollView& scroll) : scroll_(scroll) {}

  double minimum = 1;
  double maximum = 1;

  double scale() const { return scale_; }
  void setScale(double scale, bool animated);
  void showRect(const QRectF& rect, bool animated);

  bool isPossible() const { return minimum < maximum && zoomedView(); }
  bool isPinching() const { return isPinching_; }
  void pinched(PinchGestureRecognizer& pinch);
  // True when it has been used.
  bool wheelTurned(const Wheel& wheel);

 private:
  View* zoomedView() const;
  // A spot of the zoomed view that stays below a point of the scroll view's frame.
  struct Anchor {
    QPointF spot;
    QPointF place;
  };
  Anchor anchorAt(const QPointF& place) const;
  QPointF middle() const;
  void change(double scale, const Anchor& anchor, bool animated);
  void zoom(double scale, const Anchor& anchor);
  void settle();

  ScrollView& scroll_;
  double scale_ = 1;
  double startScale_ = 1;
  Anchor anchor_;
  bool isPinching_ = false;
};
