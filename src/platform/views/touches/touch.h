#pragma once

#include <memory>
#include <QPointF>

class View;

// One finger, or the mouse button, from the moment it goes down until it is lifted or taken away. It stays
// the same object all the way and keeps the view on which it began, whatever is laid over that view
// meanwhile.
class Touch {
 public:
  enum class Phase { kBegan, kMoved, kEnded, kCancelled };
  enum Id { kMouse = -1, kRightButton = -2, kByKey = -3 };  // fingers have 0 and more
  static constexpr double kTapInterval = 0.35;  // from lifting the finger to the next tap of a series
  static constexpr double kSlowInterval = 0.6;  // of somebody who double-clicks slowly

  int id() const { return id_; }
  double timestamp() const { return timestamp_; }  // uptime of its last change
  int tapCount() const { return tapCount_; }       // 2 for the second tap of a double tap
  View* view() const { return view_.get(); }       // the deepest view below the finger when it went down

  // In the coordinates of a view; in the screen's without one.
  QPointF location(const View* in = nullptr) const;
  QPointF previousLocation(const View* in = nullptr) const;

  // The right mouse button: it only wakes long presses, at once.
  bool isSecondary() const { return isSecondary_; }
  // Nobody can have meant what it met: that still moves, or lies where the last click was a moment ago. It
  // may drag and be a part of a double tap, but it presses and chooses nothing.
  bool isStray() const { return isStray_; }

 private:
  friend class TouchDispatcher;
  int id_ = 0;
  double timestamp_ = 0;
  int tapCount_ = 1;
  bool isSecondary_ = false;
  bool isStray_ = false;
  std::shared_ptr<View> view_;
  QPointF location_;
  QPointF previous_;
};

// A turn of the mouse wheel or two fingers on a touch pad. It goes to the view below the pointer and up from
// there until one takes it.
struct Wheel {
  enum class Phase { kNone, kBegan, kMoved, kMomentum, kEnded };  // kNone: a wheel with notches

  QPointF location;  // on the screen, in points
  QPointF delta;     // how far the content wants to move, in points
  Phase phase = Phase::kNone;
  double magnification = 1;  // other than 1: a pinch on the touch pad, or the wheel with Control held
};
