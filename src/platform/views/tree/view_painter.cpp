#include "platform/views/tree/view_painter.h"

#include "platform/views/text/vector_registers.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"

#include <algorithm>
#include <cmath>
#include <QPainterPath>
#include <ranges>
#include <typeinfo>

namespace {

constexpr int kSmallSide = 256;  // pixels

// Neither turned nor mirrored.
bool isUpright(const QTransform& world) {
  return world.type() <= QTransform::TxScale && world.m11() > 0 && world.m22() > 0;
}

}  // namespace

ViewPainter::ViewPainter(QPainter& painter, const QRectF& exposed, double pixels, bool isSettled)
    : painter_(painter), exposed_(exposed), pixels_(pixels), isSettled_(isSettled) {
  painter_.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform |
                          QPainter::TextAntialiasing);
}

QTransform ViewPainter::worldOf(const View::Look& look, const QTransform& around) {
  if (!look.transform.isIdentity()) return View::toSuperview(look) * around;
  QTransform world = around;
  const QPointF middle = look.bounds.center();
  return world.translate(look.center.x() - middle.x(), look.center.y() - middle.y());
}

bool ViewPainter::isFilledBy(const View& view, const QTransform& around) {
  const View::Look& look = this->look(view);
  if (view.isHidden_ || view.mask_ || view.isIsolated_ || look.alpha < 1 || look.cornerRadius > 0)
    return false;
  const QTransform world = worldOf(look, around);
  if (!isUpright(world) || !snapped(view, look, world).contains(exposed_)) return false;
  if (view.clips_ && !world.mapRect(look.bounds).contains(exposed_)) return false;
  wayToFilling_.push_back(&view);
  const auto fills = [&](const auto& subview) { return isFilledBy(*subview, world); };
  if (std::ranges::any_of(view.subviews_ | std::views::reverse, fills)) return true;
  if (look.background.alpha() == 255) return true;
  wayToFilling_.pop_back();
  return false;
}

void ViewPainter::paint(const View& view, const QTransform& around) {
  if (reached_ < wayToFilling_.size()) {
    if (&view != wayToFilling_[reached_]) return;
    ++reached_;
  }
  if (view.isHidden_) return;
  const View::Look& look = this->look(view);
  if (look.alpha <= 0) return;
  const QTransform world = worldOf(look, around);
  const bool hasRing = ring && ring->view == &view;
  const bool isWithin = (view.clips_ || view.subviews_.empty()) && !hasRing;
  if (isWithin && !world.mapRect(look.bounds).intersects(exposed_)) return;
  // A plain view without content fades by its colours alone.
  const bool isPlain = view.subviews_.empty() && typeid(view) == typeid(View);
  if (view.mask_ || view.isIsolated_ || (look.alpha < 1 && !isPlain)) {
    paintLayer(view, look, world);
  } else {
    paintContent(view, look, world, look.alpha);
  }
  if (hasRing) paintRing(world);
}

void ViewPainter::paintContent(const View& view, const View::Look& look, const QTransform& world,
                               double alpha) {
  const bool isCovered = reached_ < wayToFilling_.size();
  if (!isCovered) paintBackground(view, look, world, alpha);
  if (paintSmallPicture(view, look, world)) {
    if (view.borderWidth_ > 0) paintBorder(view, look, world, alpha);
    return;
  }

  const bool isPlain = typeid(view) == typeid(View);
  const bool isClipping = view.clips_ && !(isPlain && view.subviews_.empty());
  const bool wasSmooth = isSmooth_;
  if (isClipping) {
    painter_.save();
    painter_.setTransform(world);
    if (look.cornerRadius > 0) {
      QPainterPath path;
      path.addRoundedRect(look.bounds, look.cornerRadius, look.cornerRadius);
      setSmooth(true);
      painter_.setClipPath(path, Qt::IntersectClip);
    } else {
      painter_.setClipRect(look.bounds, Qt::IntersectClip);
    }
  }
  if (!isPlain && !isCovered && world.mapRect(look.bounds).intersects(exposed_)) {
    painter_.setTransform(world);
    setSmooth(true);
    const_cast<View&>(view).draw(painter_);
  }
  for (const auto& subview : view.subviews_) paint(*subview, world);
  if (isClipping) {
    painter_.restore();
    isSmooth_ = wasSmooth;
  }
  if (view.borderWidth_ > 0) paintBorder(view, look, world, alpha);
}

void ViewPainter::paintLayer(const View& view, const View::Look& look, const QTransform& world) {
  const QRectF area = world.mapRect(view.extent(isSettled_)) & exposed_;
  const QRect pixels = QRectF(area.topLeft() * pixels_, area.size() * pixels_).toAlignedRect();
  if (pixels.isEmpty()) return;
  const QPointF corner = QPointF(pixels.topLeft()) / pixels_;
  const QTransform inside = world * QTransform::fromTranslate(-corner.x(), -corner.y());
  const QRectF whole(QPointF(), QSizeF(pixels.size()) / pixels_);

  QImage image(pixels.size(), QImage::Format_ARGB32_Premultiplied);
  image.setDevicePixelRatio(pixels_);
  image.fill(Qt::transparent);
  {
    QPainter painter(&image);
    ViewPainter views(painter, whole, pixels_, isSettled_);
    views.ring = ring;
    views.paintContent(view, look, inside, 1);
  }
  if (view.mask_) {
    QImage mask(pixels.size(), QImage::Format_ARGB32_Premultiplied);
    mask.setDevicePixelRatio(pixels_);
    mask.fill(Qt::transparent);
    {
      QPainter painter(&mask);
      ViewPainter(painter, whole, pixels_, isSettled_).paint(*view.mask_, inside);
    }
    QPainter painter(&image);
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.drawImage(QPointF(), mask);
  }
  painter_.setTransform(QTransform());
  painter_.setOpacity(look.alpha);
  painter_.drawImage(corner, image);
  painter_.setOpacity(1);
}

// Portraits and signs are kept as they stand on the screen. Qt shares even so small a picture out among its
// worker threads when it has to be scaled or clipped, and waits for them, which on a busy machine takes
// frames.
bool ViewPainter::paintSmallPicture(const View& view, const View::Look& look, const QTransform& world) {
  if (typeid(view) != typeid(ImageView) || !view.subviews_.empty() || !isUpright(world)) return false;
  auto& picture = const_cast<ImageView&>(static_cast<const ImageView&>(view));
  if (!view.clips_ && !picture.fitsIn()) return false;
  const QRectF area = world.mapRect(look.bounds);
  const QSize size = (area.size() * pixels_).toSize();
  if (size.isEmpty() || size.width() > kSmallSide || size.height() > kSmallSide) return false;

  paintPixels(area.topLeft(),
              picture.asShown(look.bounds, view.clips_ ? look.cornerRadius : 0, size, pixels_));
  return true;
}

void ViewPainter::paintPixels(const QPointF& corner, const QImage& image) {
  painter_.setTransform(QTransform());
  copyPixels(painter_, QPointF((corner * pixels_).toPoint()) / pixels_, image);
}

void ViewPainter::paintBackground(const View& view, const View::Look& look, const QTransform& world,
                                  double alpha) {
  QColor color = look.background;
  if (color.alpha() == 0) return;
  if (alpha < 1) color.setAlphaF(color.alphaF() * alpha);
  if (look.cornerRadius <= 0 && isUpright(world)) {
    // Setting a transform costs as much as filling a small view, so neighbours share the painter's own.
    if (!painter_.worldTransform().isIdentity()) painter_.setTransform(QTransform());
    setSmooth(false);
    painter_.fillRect(snapped(view, look, world), color);
    return clearVectorRegisters();  // the arithmetic for the next view is SSE code, too
  }
  if (color.alpha() < 255 && isUpright(world)) {  // Qt would share it out among threads, see copyPixels()
    const QRectF area = world.mapRect(look.bounds);
    const QSize size = (area.size() * pixels_).toSize().expandedTo({1, 1});
    if (qint64(size.width()) * size.height() <= kSmallSide * kSmallSide) {
      QImage image(size, QImage::Format_ARGB32_Premultiplied);
      image.setDevicePixelRatio(pixels_);
      image.fill(color);
      wipeCorners(image, look.cornerRadius * world.m11() * pixels_);
      return paintPixels(area.topLeft(), image);
    }
  }
  painter_.setTransform(world);
  setSmooth(look.cornerRadius > 0 || world.type() > QTransform::TxScale);
  if (look.cornerRadius > 0) {
    painter_.setPen(Qt::NoPen);
    painter_.setBrush(color);
    const double radius = std::min({look.cornerRadius, look.bounds.width() / 2, look.bounds.height() / 2});
    painter_.drawRoundedRect(look.bounds, radius, radius);
  } else {
    painter_.fillRect(look.bounds, color);
  }
}

void ViewPainter::paintBorder(const View& view, const View::Look& look, const QTransform& world,
                              double alpha) {
  QColor color = view.borderColor_;
  if (alpha < 1) color.setAlphaF(color.alphaF() * alpha);
  const double width = view.borderWidth_;
  painter_.setTransform(world);
  setSmooth(true);
  painter_.setPen(QPen(color, width, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
  painter_.setBrush(Qt::NoBrush);
  const QRectF edge = isUpright(world) ? world.inverted().mapRect(snapped(view, look, world)) : look.bounds;
  const QRectF line = edge.adjusted(width / 2, width / 2, -width / 2, -width / 2);
  const double radius = std::max(0.0, look.cornerRadius - width / 2);
  if (radius > 0) {
    painter_.drawRoundedRect(line, radius, radius);
  } else {
    painter_.drawRect(line);
  }
}

// The skin's colour between two white lines, so that it shows on white, on the skin's own bars and on
// pictures. Around a word or a small sign it stands outside, or it would cover it.
void ViewPainter::paintRing(const QTransform& world) {
  constexpr double kSmall = 30;
  painter_.setTransform(world);
  setSmooth(true);
  painter_.setBrush(Qt::NoBrush);
  const double inset = ring->rect.height() < kSmall ? 2 - KeyFocus::Ring::kMargin : 2;
  const QRectF line = ring->rect.adjusted(inset, inset, -inset, -inset);
  const double radius = std::min({5.0, line.width() / 2, line.height() / 2});
  for (const auto& [color, width] : {std::pair(white(1, 0.85), 4.0), std::pair(palette::tint(), 2.0)}) {
    painter_.setPen(QPen(color, width));
    painter_.drawRoundedRect(line, radius, radius);
  }
}

void ViewPainter::setSmooth(bool isSmooth) {
  if (isSmooth_ == isSmooth) return;
  isSmooth_ = isSmooth;
  painter_.setRenderHint(QPainter::Antialiasing, isSmooth);
}

// What is thinner than a pixel still takes one. At the lower or right edge of its parent it is the last one
// in there: a sibling of the parent would cover the next. Just before its parent it is that sibling's last,
// so that the lines of two rows fall together.
QRectF ViewPainter::snapped(const View& view, const View::Look& look, const QTransform& world) const {
  const QRectF& rect = look.bounds;
  const auto snap = [this](double& from, double& to, double factor, double offset, bool isAtEnd) {
    auto start = double(qRound64((from * factor + offset) * pixels_));
    auto end = double(qRound64((to * factor + offset) * pixels_));
    if (end == start && to > from) (isAtEnd ? start : end) += isAtEnd ? -1 : 1;
    from = start / pixels_;
    to = end / pixels_;
  };
  const QRectF room = view.superview_ ? this->look(*view.superview_).bounds : QRectF();
  double left = rect.left(), right = rect.right(), top = rect.top(), bottom = rect.bottom();
  const QPointF end = look.center + QPointF(rect.width(), rect.height()) / 2;
  snap(left, right, world.m11(), world.dx(), end.x() >= room.right() || end.x() <= room.left());
  snap(top, bottom, world.m22(), world.dy(), end.y() >= room.bottom() || end.y() <= room.top());
  return {QPointF(left, top), QPointF(right, bottom)};
}

QImage ViewPainter::snapshot(const View& view, double scale) {
  const View::Look& look = view.model_;
  const QSize size(int(std::ceil(look.bounds.width() * scale)), int(std::ceil(look.bounds.height() * scale)));
  if (size.isEmpty()) return {};
  QImage image(size, QImage::Format_ARGB32_Premultiplied);
  image.setDevicePixelRatio(scale);
  image.fill(Qt::transparent);
  QPainter painter(&image);
  const QTransform world = QTransform::fromTranslate(-look.bounds.x(), -look.bounds.y());
  ViewPainter(painter, QRectF(QPointF(), look.bounds.size()), scale, true).paintContent(view, look, world, 1);
  return image;
}
