#include "ui_kit/status/badge_label.h"

#include "platform/views/text/text_layout.h"
#include "platform/views/tree/color.h"

#include <algorithm>
#include <cmath>
#include <QFontMetricsF>

namespace {

constexpr double kSide = 15;
constexpr double kPadding = 4;

Font font() { return Font::system(14); }

}  // namespace

QColor BadgeLabel::color() { return rgb(250, 61, 41); }

void BadgeLabel::setText(const QString& text) {
  text_ = text;
  setNeedsDisplay();
}

QSizeF BadgeLabel::sizeThatFits(const QSizeF&) const {
  const double width = std::ceil(TextLayout::measure(text_, font()).width());
  return {text_.size() < 2 ? kSide : std::max(kSide, width + 2 * kPadding), kSide};
}

void BadgeLabel::draw(QPainter& painter) {
  const QRectF pill = bounds().adjusted(0.5, 0.5, -0.5, -0.5);
  painter.setPen(QPen(rgb(228, 45, 26), 1));
  painter.setBrush(color());
  painter.drawRoundedRect(pill, pill.height() / 2, pill.height() / 2);
  const TextLayout layout(AttributedText(text_, font()), {},
                          {TextLayout::kUnlimited, TextLayout::kUnlimited});
  // Digits don't reach below the baseline, so their middle is not that of their line.
  static const double digitMiddle = QFontMetricsF(font().qfont()).tightBoundingRect("0").center().y();
  const double baseline = height() / 2 - digitMiddle;
  layout.draw(painter, {(width() - layout.size().width()) / 2, baseline - font().ascent()}, Qt::white);
}
