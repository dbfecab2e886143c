#pragma once

#include <QRectF>

// The facts of the phone on which the client believes to run. They are fixed; only tests set others, before
// they build a screen.
struct Phone {
  QSizeF size{320, 568};  // points
  double scale = 2;       // pixels a point, for pictures that are kept; the window's own zoom is separate
  double statusBarHeight = 20;
  double navigationBarHeight = 44;
  double toolBarHeight = 44;
  double tabBarHeight = 49;
  double keyboardHeight = 0;  // a desktop has its keys elsewhere

  static Phone& shared();

  QRectF screenBounds() const { return {QPointF(), size}; }
  // The screen less the status bar.
  QRectF applicationFrame() const {
    return {0, statusBarHeight, size.width(), size.height() - statusBarHeight};
  }
};
