#include "platform/views/controls/switch.h"

#include "platform/views/controls/knob.h"
#include "platform/views/motion/animation.h"
#include "platform/views/touches/drag_hold.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/color.h"

namespace {

QColor mixed(const QColor& from, const QColor& to, double part) {
  const auto mix = [part](float a, float b) { return a + (b - a) * static_cast<float>(part); };
  return QColor::fromRgbF(mix(from.redF(), to.redF()), mix(from.greenF(), to.greenF()),
                          mix(from.blueF(), to.blueF()));
}

}  // namespace

Switch::Switch() : Switch(QPointF()) {}

Switch::Switch(const QPointF& origin) : Control(QRectF(origin, kSize)), onColor_(palette::tint()) {
  addGestureRecognizer(std::make_shared<DragHold>(Qt::Horizontal));
}

void Switch::setOn(bool on, bool animated) {
  if (on == isOn_) return;
  isOn_ = on;
  const auto move = [this, from = shownPart_, to = on ? 1.0 : 0.0] {
    animateShown(kFirstOwnProperty, [this, from, to](double part) {
      shownPart_ = from + (to - from) * part;
      setNeedsDisplay();
    });
  };
  if (animated) {
    animate({.duration = 0.2}, move);
  } else {
    withoutAnimation(move);
  }
}

void Switch::setOnColor(const QColor& color) {
  onColor_ = color;
  setNeedsDisplay();
}

bool Switch::beginTracking(Touch&) {
  wasOn_ = isOn_;
  isInside_ = true;
  wasDragged_ = false;
  return true;
}

bool Switch::continueTracking(Touch& touch) {
  isInside_ = isTouchInside();
  const double x = touch.location(this).x();
  const bool isAtEnd = x < kSize.width() * 0.2 || x > kSize.width() * 0.8;
  const bool wanted = !isInside_ ? wasOn_ : isAtEnd ? x > kSize.width() / 2 : isOn_;
  if (wanted != isOn_) wasDragged_ = true;
  setOn(wanted, true);
  return true;
}

void Switch::endTracking(Touch&) {
  if (!wasDragged_ && isInside_) setOn(!isOn_, true);
  if (isOn_ != wasOn_) sendActions(ControlEvent::kValueChanged);
}

void Switch::cancelTracking() { setOn(wasOn_, true); }

void Switch::draw(QPainter& painter) {
  const QRectF track = QRectF(bounds().topLeft(), kSize);
  const double strength = isEnabled() ? 1 : 0.45;
  painter.setPen(Qt::NoPen);
  painter.setBrush(faded(mixed(palette::track(), onColor_, shownPart_), strength));
  painter.drawRoundedRect(track, track.height() / 2, track.height() / 2);
  const double radius = track.height() / 2 - 2;
  const double travel = track.width() - track.height();
  drawKnob(painter, {track.left() + track.height() / 2 + travel * shownPart_, track.center().y()}, radius);
}
