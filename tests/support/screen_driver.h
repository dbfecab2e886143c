#pragma once

#include "platform/base/manual_clock.h"
#include "platform/views/tree/view.h"
#include "platform/views/tree/window.h"
#include "support/print_qt.h"

#include <QImage>
#include <QStringList>

class ViewController;

// A phone in the hand of a test: shows a screen, touches it by points or by what it shows, moves the time,
// reads the texts and takes pictures. Points are the screen's. Nothing here waits.
class ScreenDriver {
 public:
  ScreenDriver();
  ~ScreenDriver();

  ManualClock clock;
  std::shared_ptr<Window> window;  // key and visible, white

  void show(const std::shared_ptr<View>& view);  // at its own frame
  void show(const std::shared_ptr<ViewController>& controller);
  // Runs what is queued, timers and animations, and lays out, in steps of one frame.
  void advance(double seconds);
  void settle() { advance(0); }

  // Single events. Fingers other than 0 make gestures of several.
  void press(const QPointF& point, int finger = 0);
  void move(const QPointF& point, int finger = 0);
  void release(int finger = 0);

  // Whatever follows a tap at its place is meant for itself: the hand waits as long as that takes. Only
  // doubleTap() and single events are quick.
  void tap(const QPointF& point);
  void doubleTap(const QPointF& point);
  void longPress(const QPointF& point, double seconds = 0.6);
  void rightClick(const QPointF& point);
  void drag(const QPointF& from, const QPointF& to, double seconds = 0.2);  // 60 moves a second, then lets go
  void wheel(const QPointF& point, const QPointF& delta);
  void tapView(const View& view) { tap(middleOf(view)); }
  // The frontmost view that shows the text. False, and a failed test, when there is none that can be touched.
  bool tapText(const QString& text);

  bool key(int key, Qt::KeyboardModifiers modifiers = Qt::NoModifier, const QString& text = {});
  void type(const QString& text);

  // All visible texts of all windows, in reading order.
  QStringList texts() const;
  bool shows(const QString& text) const;  // as a whole or as a part of one
  View* viewShowing(const QString& text) const;
  static QPointF middleOf(const View& view);

  QImage picture(double scale = 0);
  QColor pixel(const QPointF& point);
  // Writes the picture into the folder that YARROWEN_PICTURES names, if any, to be looked at.
  void keepPicture(const QString& name);

 private:
  void aim(const QPointF& point);
  void click(const QPointF& point);

  QPointF points_[10];
  QPointF lastClick_;
  double lastClickEnd_ = -1;
};
