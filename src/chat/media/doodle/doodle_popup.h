#pragma once

#include "platform/views/tree/image_view.h"

// A balloon that rises from a button of the doodle screen's bar. Touches on it reach nothing else.
class DoodlePopup : public ImageView {
 public:
  bool isShow() const { return superview() != nullptr; }
  void dismiss() { removeFromSuperview(); }

  void touchesBegan(Touch&) override {}
  void touchesMoved(Touch&) override {}
  void touchesEnded(Touch&) override {}
  void touchesCancelled(Touch&) override {}

 protected:
  explicit DoodlePopup(const QSizeF& body);
  // Above the button's bar, beginning `reach` left of the button's middle; the arrow begins at `arrowOffset`.
  void showFromView(const View& button, double reach, double arrowOffset);

  // Of those that offer a grid of three columns.
  static constexpr int kNoCell = 100;
  static int indexForPoint(const QPointF& point);
  static QPointF placeOfCell(int index, double margin);
  void showGridFromView(const View& button) { showFromView(button, width() / 2, 61); }
};
