#include "platform/views/tree/image.h"

#include <algorithm>
#include <cmath>

namespace {

// A picture that is shown pixel for pixel, but for what rounding takes, is copied to whole pixels. Smoothing
// it would only blur it, and takes many times as long.
void drawPixels(QPainter& painter, const QRectF& target, const QImage& pixels) {
  const QTransform& device = painter.deviceTransform();
  const QRectF area = device.mapRect(target);
  const QSizeF rest = area.size() - QSizeF(pixels.size());
  const bool isCopy = device.type() <= QTransform::TxScale && device.m11() > 0 && device.m22() > 0 &&
                      std::abs(rest.width()) < 0.5 && std::abs(rest.height()) < 0.5;
  if (!isCopy) return painter.drawImage(target, pixels);
  const QTransform world = painter.worldTransform();
  painter.setWorldTransform({});
  copyPixels(painter, painter.deviceTransform().inverted().map(QPointF(area.topLeft().toPoint())), pixels);
  painter.setWorldTransform(world);
}

}  // namespace

Image::Image(const QImage& pixels)
    : pixels_(pixels), size_(QSizeF(pixels.size()) / std::max(0.01, pixels.devicePixelRatio())) {}

Image::Image(const QSizeF& size, Paint paint)
    : paint_(std::make_shared<const Paint>(std::move(paint))), size_(size) {}

Image Image::solid(const QColor& color, const QSizeF& size, double cornerRadius) {
  return Image(size, [=](QPainter& painter, const QRectF& target) {
    if (cornerRadius == 0) {
      painter.fillRect(target, color);
      return;
    }
    painter.setPen(Qt::NoPen);
    painter.setBrush(color);
    painter.drawRoundedRect(target, cornerRadius, cornerRadius);
  });
}

Image Image::resizable(const QMarginsF& caps) const {
  Image image = paint_ ? Image(toQImage(4)) : *this;  // only pixels can be cut into parts
  image.caps_ = caps;
  return image;
}

Image Image::tinted(const QColor& color) const {
  if (isNull()) return {};
  if (!paint_) {
    QImage pixels = pixels_.convertToFormat(QImage::Format_ARGB32_Premultiplied);
    QPainter painter(&pixels);
    painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter.fillRect(QRectF(QPointF(), size_), color);
    painter.end();
    return Image(pixels).resizable(caps_);
  }
  return Image(toQImage(3)).tinted(color).resizable(caps_);
}

bool Image::isSameAs(const Image& other) const {
  return pixels_.cacheKey() == other.pixels_.cacheKey() && paint_ == other.paint_ && size_ == other.size_ &&
         caps_ == other.caps_;
}

QImage Image::toQImage(double scale) const {
  if (isNull()) return {};
  if (!paint_ && pixels_.devicePixelRatio() == scale) return pixels_;
  QImage image((size_ * scale).toSize().expandedTo({1, 1}), QImage::Format_ARGB32_Premultiplied);
  image.setDevicePixelRatio(scale);
  image.fill(Qt::transparent);
  QPainter painter(&image);
  painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
  draw(painter, {QPointF(), size_});
  return image;
}

void Image::draw(QPainter& painter, const QRectF& target) const {
  if (isNull() || target.isEmpty()) return;
  if (paint_) {
    (*paint_)(painter, target);
  } else if (caps_.isNull()) {
    drawPixels(painter, target, pixels_);
  } else {
    drawStretched(painter, target);
  }
}

void Image::drawStretched(QPainter& painter, const QRectF& target) const {
  // Where the parts meet they lie on whole pixels, or a seam shines through.
  const QTransform& device = painter.deviceTransform();
  const auto snapped = [](double value, double scale, double offset) {
    return scale == 0 ? value : (std::round(value * scale + offset) - offset) / scale;
  };
  // Caps that are larger than the target shrink together.
  const double shrinkX = std::min(1.0, target.width() / std::max(0.01, caps_.left() + caps_.right()));
  const double shrinkY = std::min(1.0, target.height() / std::max(0.01, caps_.top() + caps_.bottom()));
  const double ratio = pixels_.devicePixelRatio();
  const double sourceX[] = {0, caps_.left() * ratio, pixels_.width() - caps_.right() * ratio,
                            double(pixels_.width())};
  const double sourceY[] = {0, caps_.top() * ratio, pixels_.height() - caps_.bottom() * ratio,
                            double(pixels_.height())};
  double x[] = {target.left(), target.left() + caps_.left() * shrinkX,
                target.right() - caps_.right() * shrinkX, target.right()};
  double y[] = {target.top(), target.top() + caps_.top() * shrinkY,
                target.bottom() - caps_.bottom() * shrinkY, target.bottom()};
  if (device.type() <= QTransform::TxScale) {
    for (double& value : x) value = snapped(value, device.m11(), device.dx());
    for (double& value : y) value = snapped(value, device.m22(), device.dy());
  }
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      const QRectF to(QPointF(x[column], y[row]), QPointF(x[column + 1], y[row + 1]));
      QRectF from(QPointF(sourceX[column], sourceY[row]), QPointF(sourceX[column + 1], sourceY[row + 1]));
      if (to.isEmpty()) continue;
      // Caps that meet leave no middle: the last pixels before it stretch.
      if (from.width() <= 0) from = QRectF(from.left() - 0.5, from.top(), 1, from.height());
      if (from.height() <= 0) from = QRectF(from.left(), from.top() - 0.5, from.width(), 1);
      painter.drawImage(to, pixels_, from);
    }
  }
}

void copyPixels(QPainter& painter, const QPointF& corner, const QImage& pixels) {
  const bool isSmooth = painter.testRenderHint(QPainter::SmoothPixmapTransform);
  painter.setRenderHint(QPainter::SmoothPixmapTransform, false);
  const double ratio = painter.deviceTransform().m11();
  painter.drawImage(QRectF(corner, QSizeF(pixels.size()) / ratio), pixels);
  painter.setRenderHint(QPainter::SmoothPixmapTransform, isSmooth);
}

void wipeCorners(QImage& image, double radius) {
  const int width = image.width(), height = image.height();
  radius = std::min({radius, width / 2.0, height / 2.0});
  const auto beyondCenter = [radius](int at, int length) {
    return std::max(0.0, radius - std::min(at + 0.5, length - at - 0.5));
  };
  for (int y = 0; y < height; ++y) {
    const double dy = beyondCenter(y, height);
    uchar* const line = image.scanLine(y);
    for (int x = 0; dy > 0 && x < width; ++x) {
      const double dx = beyondCenter(x, width);
      if (dx == 0) continue;
      const double kept = std::clamp(radius + 0.5 - std::sqrt(dx * dx + dy * dy), 0.0, 1.0);
      for (int part = 4 * x; part < 4 * x + 4; ++part) line[part] = uchar(line[part] * kept + 0.5);
    }
  }
}
