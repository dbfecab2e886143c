#include "platform/views/controls/slider.h"

#include "platform/views/controls/knob.h"
#include "platform/views/motion/animation.h"
#include "platform/views/touches/drag_hold.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/color.h"

namespace {
constexpr double kKnob = 28;
constexpr double kKeyStep = 0.05;  // of the whole, for an arrow key
}  // namespace

Slider::Slider() : Slider(QRectF()) {}

Slider::Slider(const QRectF& frame)
    : Control(frame), belowColor_(palette::tint()), aboveColor_(palette::track()) {
  addGestureRecognizer(std::make_shared<DragHold>(Qt::Horizontal));
  setTakesEveryClick(true);
}

void Slider::setValue(double value, bool animated) {
  value_ = std::clamp(value, minimum_, maximum_);
  const auto move = [this, from = shownValue_, to = value_] {
    animateShown(kFirstOwnProperty, [this, from, to](double part) {
      shownValue_ = from + (to - from) * part;
      setNeedsDisplay();
    });
  };
  if (animated) {
    animate({.duration = 0.2}, move);
  } else {
    withoutAnimation(move);
  }
}

void Slider::setRange(double minimum, double maximum) {
  minimum_ = minimum;
  maximum_ = std::max(minimum, maximum);
  setValue(value_);
}

void Slider::setThumbImage(const Image& image, unsigned state) {
  thumbs_[state] = image;
  setNeedsDisplay();
}

void Slider::setTrackImages(const Image& below, const Image& above) {
  below_ = below;
  above_ = above;
  setNeedsDisplay();
}

void Slider::setTrackColors(const QColor& below, const QColor& above) {
  belowColor_ = below;
  aboveColor_ = above;
  setNeedsDisplay();
}

Image Slider::thumbImage() const {
  for (const unsigned wanted : {state(), unsigned{kNormal}}) {
    if (const auto found = thumbs_.find(wanted); found != thumbs_.end()) return found->second;
  }
  return {};
}

QRectF Slider::trackRect(const QRectF& bounds) const {
  const double height = below_.isNull() ? 3 : below_.size().height();
  return {bounds.left() + 2, bounds.center().y() - height / 2, bounds.width() - 4, height};
}

QRectF Slider::thumbRect(const QRectF& bounds, const QRectF& track, double value) const {
  const Image image = thumbImage();
  const QSizeF size = image.isNull() ? QSizeF(kKnob, kKnob) : image.size();
  const double part = maximum_ > minimum_ ? (value - minimum_) / (maximum_ - minimum_) : 0;
  const double x = track.left() + (track.width() - size.width()) * part;
  return {QPointF(x, bounds.center().y() - size.height() / 2), size};
}

QRectF Slider::thumb() const { return thumbRect(bounds(), trackRect(bounds()), value_); }

QSizeF Slider::sizeThatFits(const QSizeF& size) const { return {size.width(), kKnob + 3}; }

bool Slider::beginTracking(Touch& touch) {
  const double x = touch.location(this).x();
  const QRectF handle = thumb().adjusted(-10, -10, 10, 10);
  // A press beside the handle brings it there: with a mouse nobody wants to aim first.
  grip_ = handle.contains(touch.location(this)) ? x - thumb().center().x() : 0;
  return continueTracking(touch);
}

bool Slider::continueTracking(Touch& touch) {
  const QRectF track = trackRect(bounds());
  const double first = thumbRect(bounds(), track, minimum_).center().x();
  const double last = thumbRect(bounds(), track, maximum_).center().x();
  if (last <= first) return true;
  const double part = (touch.location(this).x() - grip_ - first) / (last - first);
  const double before = value_;
  setValue(minimum_ + (maximum_ - minimum_) * part);
  if (value_ != before) sendActions(ControlEvent::kValueChanged);
  return true;
}

// As if dragged a little and let go.
bool Slider::walk(Qt::Key key) {
  if (key != Qt::Key_Left && key != Qt::Key_Right) return false;
  setValue(value_ + (maximum_ - minimum_) * (key == Qt::Key_Left ? -kKeyStep : kKeyStep));
  sendActions(ControlEvent::kValueChanged);
  sendActions(ControlEvent::kTouchUpInside);
  return true;
}

void Slider::draw(QPainter& painter) {
  const QRectF track = trackRect(bounds());
  const QRectF handle = thumbRect(bounds(), track, shownValue_);
  QRectF below = track, above = track;
  below.setRight(handle.center().x());
  above.setLeft(handle.center().x());
  const double strength = isEnabled() ? 1 : 0.45;
  if (below_.isNull()) {
    const double radius = track.height() / 2;
    painter.setPen(Qt::NoPen);
    painter.setBrush(faded(aboveColor_, strength));
    painter.drawRoundedRect(track, radius, radius);
    painter.setBrush(faded(belowColor_, strength));
    painter.drawRoundedRect(below, radius, radius);
  } else {
    above_.draw(painter, above);
    below_.draw(painter, below);
  }
  const Image image = thumbImage();
  if (image.isNull()) {
    drawKnob(painter, handle.center(), kKnob / 2 - 1);
  } else {
    image.draw(painter, handle);
  }
}
