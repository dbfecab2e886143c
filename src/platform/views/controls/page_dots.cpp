#include "platform/views/controls/page_dots.h"

#include "platform/views/touches/touch.h"
#include "platform/views/tree/color.h"

namespace {
constexpr double kDot = 7;
constexpr double kStep = 16;
}  // namespace

PageDots::PageDots() : PageDots(QRectF()) {}

PageDots::PageDots(const QRectF& frame) : Control(frame) { setTakesEveryClick(true); }

void PageDots::setNumberOfPages(int pages) {
  numberOfPages_ = std::max(0, pages);
  setCurrentPage(currentPage_);
  setNeedsDisplay();
}

void PageDots::setCurrentPage(int page) {
  page = std::clamp(page, 0, std::max(0, numberOfPages_ - 1));
  if (page == currentPage_) return;
  currentPage_ = page;
  setNeedsDisplay();
}

QSizeF PageDots::sizeThatFits(const QSizeF&) const { return {std::max(1, numberOfPages_) * kStep, 37}; }

void PageDots::endTracking(Touch& touch) {
  if (!bounds().contains(touch.location(this))) return;
  const int before = currentPage_;
  setCurrentPage(currentPage_ + (touch.location(this).x() < bounds().center().x() ? -1 : 1));
  if (currentPage_ != before) sendActions(ControlEvent::kValueChanged);
}

void PageDots::draw(QPainter& painter) {
  painter.setPen(Qt::NoPen);
  const double first = bounds().center().x() - (numberOfPages_ - 1) * kStep / 2;
  for (int page = 0; page < numberOfPages_; ++page) {
    painter.setBrush(page == currentPage_ ? palette::tint() : white(0, 0.18));
    painter.drawEllipse(QPointF(first + page * kStep, bounds().center().y()), kDot / 2, kDot / 2);
  }
}
