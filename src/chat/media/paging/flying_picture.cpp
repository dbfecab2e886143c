#include "chat/media/paging/flying_picture.h"

#include <cmath>
#include <QLineF>

FlyingPicture::Place FlyingPicture::placeOf(const View& view, const View& in) {
  const QRectF bounds = view.bounds();
  const QPointF corner = view.convert(bounds.topLeft(), &in);
  const QLineF top(corner, view.convert(bounds.topRight(), &in));
  const QLineF side(corner, view.convert(bounds.bottomLeft(), &in));
  QRectF rect(0, 0, top.length(), side.length());
  rect.moveCenter(view.convert(bounds.center(), &in));
  return {rect, std::atan2(top.dy(), top.dx())};
}

FlyingPicture::FlyingPicture(const QRectF& frame, const Image& image, const Place& place)
    : View(frame), image_(image), shown_(place) {
  View::setUserInteractionEnabled(false);
}

void FlyingPicture::setImage(const Image& image) {
  image_ = image;
  setNeedsDisplay();
}

void FlyingPicture::setPlace(Place place) {
  animateShown(kFirstOwnProperty, [this, from = shown_, place](double part) {
    shown_.rect = {from.rect.topLeft() + (place.rect.topLeft() - from.rect.topLeft()) * part,
                   from.rect.size() + (place.rect.size() - from.rect.size()) * part};
    shown_.angle = from.angle + (place.angle - from.angle) * part;
    setNeedsDisplay();
  });
}

void FlyingPicture::draw(QPainter& painter) {
  if (image_.isNull() || shown_.rect.isEmpty()) return;
  QRectF target(QPointF(), image_.size().scaled(shown_.rect.size(), Qt::KeepAspectRatioByExpanding));
  target.moveCenter({});
  painter.save();
  painter.translate(shown_.rect.center());
  painter.rotate(shown_.angle * 180 / M_PI);
  painter.setClipRect(shown_.rect.translated(-shown_.rect.center()), Qt::IntersectClip);
  image_.draw(painter, target);
  painter.restore();
}
