#pragma once

#include "platform/base/timer.h"

#include <QHash>
#include <QWidget>

// The desktop window that shows the phone's screen, scaled to fit and centred. It paints, and turns the
// desktop's mouse, touch, wheel, key and input-method events into the phone's. There is one.
class Screen : public QWidget {
 public:
  Screen();
  ~Screen() override;

  static Screen* current();

  // The user has asked for the window outside of it, where it may be minimised or covered.
  void comeToFront();
  // The desktop is locked: nobody sees the window, though it is open.
  void setLocked(bool isLocked);

  // What a picture with small print needs in the present window, on its monitor: never fewer than the phone
  // has.
  static double pixelsPerPoint();

  // Desktop pixels a point, and where the phone's upper left corner lies.
  double zoom() const;
  QPointF origin() const;
  QPointF toPoints(const QPointF& position) const { return (position - origin()) / zoom(); }
  QPoint toDesktop(const QPointF& point) const { return mapToGlobal((point * zoom() + origin()).toPoint()); }
  // All of the window, in points: the phone and what is left beside it.
  QRectF area() const;

  QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;

 protected:
  bool event(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void inputMethodEvent(QInputMethodEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  bool focusNextPrevChild(bool next) override;

 private:
  friend class WindowStack;
  void didMoveMouse(const QMouseEvent& mouse);
  void didMoveFingers(const QTouchEvent& touch);
  void didTurnWheel(const QWheelEvent& turn);
  void needsFrame();
  void needsPaint(const QRectF& area);
  void firstResponderChanged();
  void fitMonitors();
  void watchMonitors();
  void followMonitors();
  void fitSoon();
  void didResize();
  void watchPlace();
  void watchMinimising();
  void noteAbsence();

  QHash<int, QPointF> fingers_;  // where each lies on a touch screen
  QRectF caret_;                 // as the input method knows it
  bool isFrameComing_ = false;
  bool isPutAway_ = false;    // minimised, and not activated since
  bool isElsewhere_ = false;  // called minimised, but only on another workspace
  bool isLocked_ = false;
  bool isAway_ = false;
  bool isPlacing_ = false;  // the monitors have changed, and the desktop may still move it
  Timer rise_, leaving_;
  Timer placing_, sizing_;
  double fitted_ = -1;  // when it was, by the uptime
  QSize given_;         // none once the user has chosen one
  QSize last_;          // the one before the present
  double asked_ = -1;   // when the desktop was last asked for another size
};
