#pragma once

#include "platform/views/controls/key_focus.h"
#include "platform/views/tree/view.h"

// Paints trees of views. Only small pictures are kept between frames, by their views; a surface of its own
// exists only while a subtree that is half transparent, masked or isolated is put together.
class ViewPainter {
 public:
  // `exposed` is the area to paint and `pixels` the pixels a unit, both in the coordinates of the painter.
  ViewPainter(QPainter& painter, const QRectF& exposed, double pixels, bool isSettled = false);

  std::optional<KeyFocus::Ring> ring;  // the place where the keys are

  // Whether something in the view fills the whole exposed area, so that nothing shows through. What is
  // painted before that is left out from then on.
  bool isFilledBy(const View& view, const QTransform& around);
  // `around` leads from the coordinates around the view to the painter's.
  void paint(const View& view, const QTransform& around);

  static QImage snapshot(const View& view, double scale);

 private:
  const View::Look& look(const View& view) const { return isSettled_ ? view.model_ : view.shown(); }
  static QTransform worldOf(const View::Look& look, const QTransform& around);
  void paintContent(const View& view, const View::Look& look, const QTransform& world, double alpha);
  void paintLayer(const View& view, const View::Look& look, const QTransform& world);
  bool paintSmallPicture(const View& view, const View::Look& look, const QTransform& world);
  void paintPixels(const QPointF& corner, const QImage& image);
  void paintBackground(const View& view, const View::Look& look, const QTransform& world, double alpha);
  void paintBorder(const View& view, const View::Look& look, const QTransform& world, double alpha);
  void paintRing(const QTransform& world);
  // Plain rectangles stand on whole pixels and are filled several times faster without smoothing.
  void setSmooth(bool isSmooth);
  // The bounds of an upright view in the painter's coordinates and on whole pixels, so that edges are crisp
  // and hairlines never vanish.
  QRectF snapped(const View& view, const View::Look& look, const QTransform& world) const;

  QPainter& painter_;
  QRectF exposed_;
  double pixels_;
  bool isSmooth_ = true;
  bool isSettled_;                         // at the target values instead of the shown ones
  std::vector<const View*> wayToFilling_;  // what fills the exposed area stands last, behind those around it
  size_t reached_ = 0;                     // of them
};
