#include "chat/screen/rows/shar_base_view.h"

#include "utilities/theme.h"

#include <QPainterPath>

namespace {
constexpr double kTailWidth = 9;
constexpr double kRadius = 9;
constexpr double kBlinkSeconds = 1;
}  // namespace

SharBaseView::SharBaseView(const QRectF& frame, bool isMy, bool hasNoticeButton)
    : View(frame), isMy_(isMy), hasNoticeButton_(hasNoticeButton) {}

void SharBaseView::setIsMy(bool isMy) {
  isMy_ = isMy;
  setNeedsDisplay();
}

void SharBaseView::setIsYWDataLineFromPC(bool isFromPC) {
  isYWDataLineFromPC_ = isFromPC;
  setNeedsDisplay();
}

void SharBaseView::setIsBlink(bool isBlink) {
  blink_.stop();
  if (isBlink_ == isBlink) return;
  isBlink_ = isBlink;
  setNeedsDisplay();
}

void SharBaseView::blinkSeconds() {
  setIsBlink(true);
  blink_ = Timer::once(kBlinkSeconds, [this] { blinkEnd(); });
}

void SharBaseView::draw(QPainter& painter) {
  const double w = width(), h = height();
  const bool isOnRight = isMy_ && !isYWDataLineFromPC_;
  QPainterPath tail;
  if (isOnRight) {
    tail.moveTo(w - 10, 5);
    tail.quadTo(w - 6, 10, w, 0);
    tail.quadTo(w, 13.5, w - 9, 17.5);
  } else {
    tail.moveTo(10, 5);
    tail.quadTo(6, 10, 0, 0);
    tail.quadTo(0, 13.5, 9, 17.5);
  }
  tail.closeSubpath();
  painter.setPen(Qt::NoPen);
  painter.setBrush(ThemeManager::themeBubbleColorWithRight(isMy_, isBlink_));
  painter.drawPath(tail);
  painter.drawRoundedRect(QRectF(isOnRight ? 0 : kTailWidth, 0, w - kTailWidth, h), kRadius, kRadius);
}
