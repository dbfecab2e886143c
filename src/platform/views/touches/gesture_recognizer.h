#pragma once

#include <functional>
#include <memory>
#include <QPointF>
#include <vector>

class GestureRecognizer;
class Touch;
class View;

// What a recognizer asks whoever uses it; empty members are not asked.
struct GestureDelegate {
  std::function<bool(GestureRecognizer&, Touch&)> shouldReceiveTouch;                         // else yes
  std::function<bool(GestureRecognizer&)> shouldBegin;                                        // else yes
  std::function<bool(GestureRecognizer&, GestureRecognizer&)> shouldRecognizeSimultaneously;  // else no
  std::function<bool(GestureRecognizer&, GestureRecognizer&)> shouldRequireFailure;           // else no
  std::function<bool(GestureRecognizer&, GestureRecognizer&)> shouldBeRequiredToFail;         // else no
};

// Watches the touches on a view and in it for one movement, and reports it to its actions. It sees every
// touch before the touched view does. The first to begin makes the others on the same touches fail, inner
// views before outer ones, unless one side agrees to go together; the touched view is then told "cancelled".
//
// Ready-made ones: TapGestureRecognizer, LongPressGestureRecognizer, PanGestureRecognizer,
// PinchGestureRecognizer, RotationGestureRecognizer.
class GestureRecognizer : public std::enable_shared_from_this<GestureRecognizer> {
 public:
  // A single event (a tap) goes from possible to ended. A movement begins, changes and ends.
  enum State { kPossible = 0, kBegan = 1, kChanged = 2, kEnded = 3, kCancelled = 4, kFailed = 5 };
  using Action = std::function<void(GestureRecognizer&)>;

  virtual ~GestureRecognizer() = default;
  GestureRecognizer(const GestureRecognizer&) = delete;
  GestureRecognizer& operator=(const GestureRecognizer&) = delete;

  void addAction(Action action) { actions_.push_back(std::move(action)); }
  std::weak_ptr<GestureDelegate> delegate;

  State state() const { return state_; }
  View* view() const { return view_; }
  bool isEnabled() const { return isEnabled_; }
  void setEnabled(bool enabled);  // switching it off cancels what runs
  // Whether the touched view is told "cancelled" once this one has recognized something.
  bool cancelsTouchesInView = true;
  // Begins only when the other one has failed: the tap that waits for the double tap.
  void requireToFail(const std::shared_ptr<GestureRecognizer>& other) { awaited_.push_back(other); }

  // The middle of the touches, in a view's coordinates; in its own view's without one.
  virtual QPointF location(const View* in = nullptr) const;
  int numberOfTouches() const { return int(touches_.size()); }

 protected:
  GestureRecognizer() = default;

  // For the movement to watch; overrides call the inherited one first.
  virtual void touchesBegan(Touch&) {}
  virtual void touchesMoved(Touch&) {}
  virtual void touchesEnded(Touch&) {}
  virtual void touchesCancelled(Touch&);
  // Back to the start, once all touches have gone and the outcome is known.
  virtual void reset() {}

  // Moves on. Going to kBegan or kEnded may be refused: state() then says kFailed.
  void setState(State state);
  const std::vector<std::shared_ptr<Touch>>& touches() const { return touches_; }

  virtual bool wantsTouch(const Touch& touch) const;
  // Whether this one, having recognized, makes the other fail.
  virtual bool canPrevent(const GestureRecognizer&) const { return true; }

 private:
  friend class TouchDispatcher;
  friend class View;

  void report();
  void giveUp();  // cancels what runs and forgets its touches

  std::vector<Action> actions_;
  std::vector<std::weak_ptr<GestureRecognizer>> awaited_;
  std::vector<std::shared_ptr<Touch>> touches_;
  View* view_ = nullptr;
  State state_ = kPossible;
  State held_ = kPossible;  // reached, but another one has to fail first
  bool isEnabled_ = true;
};
