#pragma once

#include <functional>
#include <memory>
#include <QImage>
#include <QMarginsF>
#include <QPainter>

// A picture as views show it: pixels, or something that is painted sharp at any zoom. A value; copies share.
class Image {
 public:
  using Paint = std::function<void(QPainter&, const QRectF& target)>;

  Image() = default;
  // Its device pixel ratio tells how many points it is large.
  Image(
      const QImage& pixels);  // NOLINT(google-explicit-constructor): pictures come as QImage from everywhere
  Image(const QSizeF& size, Paint paint);
  static Image solid(const QColor& color, const QSizeF& size = {1, 1}, double cornerRadius = 0);

  // The same, whose middle stretches while edges of that width keep their size.
  Image resizable(const QMarginsF& caps) const;
  Image tinted(const QColor& color) const;

  bool isNull() const { return size_.isEmpty(); }
  const QSizeF& size() const { return size_; }  // points
  const QMarginsF& caps() const { return caps_; }
  const QImage& pixels() const { return pixels_; }  // null when painted
  // Shares what it shows with the other one.
  bool isSameAs(const Image& other) const;
  // As pixels, also when painted.
  QImage toQImage(double scale) const;

  void draw(QPainter& painter, const QRectF& target) const;

 private:
  void drawStretched(QPainter& painter, const QRectF& target) const;

  QImage pixels_;
  std::shared_ptr<const Paint> paint_;
  QSizeF size_;
  QMarginsF caps_;
};

// One pixel onto one pixel, by a painter without a transform of its own. With smoothing on, Qt wouldn't copy
// but share the picture out among its worker threads and wait for them, which on a busy machine takes frames.
void copyPixels(QPainter& painter, const QPointF& corner, const QImage& pixels);

// The image is premultiplied, so all four parts of a pixel fade alike.
void wipeCorners(QImage& image, double radius);
