#include "platform/views/controls/spinner.h"

#include "platform/views/motion/sight.h"
#include "platform/views/tree/color.h"

namespace {
constexpr int kSpokes = 12;
}

Spinner::Spinner(Kind kind) {
  setKind(kind);
  View::setUserInteractionEnabled(false);  // clicks are for what it stands on, and nobody sees it at rest
}

void Spinner::setKind(Kind kind) {
  kind_ = kind;
  color_ = kind == Kind::kGray ? rgb(130, 134, 140) : QColor(Qt::white);
  View::setBounds(QRectF(QPointF(), Spinner::sizeThatFits({})));
}

void Spinner::setColor(const QColor& color) {
  color_ = color;
  setNeedsDisplay();
}

QSizeF Spinner::sizeThatFits(const QSizeF&) const {
  return kind_ == Kind::kWhiteLarge ? QSizeF(37, 37) : QSizeF(20, 20);
}

void Spinner::startAnimating() {
  if (isAnimating_) return;
  isAnimating_ = true;
  run();
  setNeedsDisplay();
}

void Spinner::stopAnimating() {
  isAnimating_ = false;
  timer_.stop();
  setNeedsDisplay();
}

void Spinner::didMoveToWindow() { run(); }

void Spinner::run() {
  timer_.stop();
  if (!isAnimating_ || !window()) return;
  timer_ = Timer::repeating(
      1.0 / kSpokes,
      [this] {
        step_ = (step_ + 1) % kSpokes;
        setNeedsDisplay();
      },
      sight::queue());
}

void Spinner::draw(QPainter& painter) {
  if (!isAnimating_) return;
  const double side = std::min(width(), height());
  const double outer = side * 0.47;
  const double inner = side * 0.26;
  painter.translate(bounds().center());
  QPen pen(color_, side * 0.085, Qt::SolidLine, Qt::RoundCap);
  for (int spoke = 0; spoke < kSpokes; ++spoke) {
    const int age = (step_ - spoke + kSpokes) % kSpokes;
    pen.setColor(faded(color_, 1 - age * 0.075));
    painter.setPen(pen);
    painter.save();
    painter.rotate(spoke * 360.0 / kSpokes);
    painter.drawLine(QPointF(0, -inner), QPointF(0, -outer));
    painter.restore();
  }
}
