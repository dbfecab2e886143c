#pragma once

#include "platform/device/web/web_module.h"

#include <QTimer>
#include <QWebEngineView>

// The engine's widget, which believes that it is on the screen. Whenever it has painted, its picture is
// handed on. It has two pixels a point.
class HiddenView : public QWebEngineView {
 public:
  static constexpr int kScale = 2;

  HiddenView(QWebEngineProfile* profile, const WebPage::Receiver& receiver);

  // In points. A page that is many screens high takes long to paint, so its first screen is painted first.
  void setSize(const QSizeF& size);
  void setShown(bool isShown);
  // What a field opens, a calendar or suggestions, is a window of the desktop and goes by the place of the
  // page. The engine hears of that place a little later.
  void standAt(const QPointF& point, const QPoint& onDesktop);
  void send(QEvent& event);
  QVariant query(Qt::InputMethodQuery what) const;
  // Widget pixels a point; on a dense screen each of them is several of the picture's.
  double zoom() const { return zoom_; }

 protected:
  bool event(QEvent* event) override;
  bool eventFilter(QObject* watched, QEvent* event) override;
  bool focusNextPrevChild(bool next) override;

 private:
  void handOn();
  void grow();

  const WebPage::Receiver receiver_;
  const double zoom_;
  QTimer grabbing_, hiding_, growing_, editing_;
  QSize wantedSize_;
  bool hasFirstScreen_ = false;
  bool isGrabbing_ = false;
};
