#pragma once

#include "platform/views/touches/touch.h"

#include <functional>
#include <memory>
#include <QImage>
#include <QRectF>
#include <vector>

class KeyFocus;
class QInputMethodEvent;
class QKeyEvent;
class QPainter;
class Responder;
class Screen;
class TouchDispatcher;
class View;
class Window;

// What is on the phone's screen: its windows, the key window, the first responder, the touches. There is one.
// The Screen widget shows it; without a widget everything but painting works the same.
class WindowStack {
 public:
  static WindowStack& shared();

  // Visible windows, lowest first.
  std::vector<std::shared_ptr<Window>> windows() const;
  std::shared_ptr<Window> keyWindow() const { return key_.lock(); }
  std::shared_ptr<Window> windowForKeys() const;  // the key window, or a barrier that keeps keys from it
  std::shared_ptr<Responder> firstResponder() const { return first_.lock(); }

  // Touches are swallowed while more begins than ends have been called.
  void beginIgnoringTouches() { ++ignoring_; }
  void endIgnoringTouches();
  bool isIgnoringTouches() const { return ignoring_ > 0; }

  // Something covers the view: whoever writes in it loses the caret, and has it back when nothing covers him
  // any more, unless somebody else writes by then. Windows that are barriers and screens that come see to
  // this.
  void pauseEditing(const View& view);
  void resumeEditing();
  void forgetPaused(const View& view);  // what was written there is over

  // Input, in points of the screen. `id` tells fingers apart; `time` is uptime.
  void touch(int id, Touch::Phase phase, const QPointF& point, double time, bool isSecondary = false);
  bool wheel(const Wheel& wheel);
  bool key(const QKeyEvent& event);
  bool compose(QInputMethodEvent& event);
  std::shared_ptr<View> editor() const;       // whom the input method writes for
  View* hitTest(const QPointF& point) const;  // what a touch there would meet
  TouchDispatcher& dispatcher() { return *touches_; }
  KeyFocus& keyFocus() { return *focus_; }

  // Whether a window is seen beside the phone, too; a screen above it, such as the lock, hides that.
  bool isFilled() const;

  // Lays out what asked for it, in every window. The widget does this before it paints.
  void layoutIfNeeded();
  // `exposed` and `pixels` are the painter's, `zoom` leads from points to it.
  void paint(QPainter& painter, const QRectF& exposed, const QTransform& zoom, double pixels) const;
  // The whole screen as it is shown at this moment.
  QImage picture(double scale = 0);

 private:
  friend class GestureRecognizer;
  friend class Responder;
  friend class Screen;
  friend class View;
  friend class Window;

  WindowStack();
  ~WindowStack();

  void show(Window& window);
  void hide(Window& window);
  void makeKey(Window& window);
  bool setFirstResponder(Responder* responder);
  void dismissFirstResponder(Responder& first);
  void pause(Responder& first);
  void keepForLater(Responder& editor);
  bool isInReach(Responder* editor) const;                           // nothing covers it
  bool mayWrite(Responder* editor) const;                            // nor is its screen on its way
  std::shared_ptr<Window> barrierAbove(Responder* responder) const;  // null when keys may reach it
  std::shared_ptr<Responder> keyTarget() const;
  bool isStray(const QKeyEvent& event);
  void viewLeft(View& view);  // a view has left its window
  bool isPainted() const { return screen_; }
  void needsFrame();
  void needsPaint(const QRectF& area);

  std::vector<std::weak_ptr<Window>> windows_;
  std::weak_ptr<Window> key_;
  std::weak_ptr<Responder> first_;
  std::vector<std::weak_ptr<Responder>>
      paused_;  // editors that something has covered, the last one at the end
  std::unique_ptr<TouchDispatcher> touches_;
  std::weak_ptr<View> dragged_;  // by two fingers on a touch pad
  std::unique_ptr<KeyFocus> focus_;
  struct {
    int key = 0;
    double time = 0;
    std::weak_ptr<Responder> target, caret;  // what was in front, and who wrote, when the series began
  } lastKey_;
  Screen* screen_ = nullptr;
  int ignoring_ = 0;
  bool isHandingOver_ = false;
};
