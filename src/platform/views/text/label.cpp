#include "platform/views/text/label.h"

#include "platform/views/tree/color.h"

#include <cmath>

namespace {
// A frame a little lower than its text doesn't cost the last line.
constexpr double kForgivenPart = 0.3;
}  // namespace

Label::Label() : Label(QRectF()) {}

Label::Label(const QRectF& frame) : View(frame) {
  View::setUserInteractionEnabled(false);
  text_ = AttributedText({}, font_);
}

Label::~Label() = default;

void Label::textDidChange() {
  layout_.reset();
  setNeedsDisplay();
}

void Label::setText(const QString& text) {
  if (text == text_.string() && AttributedText(text, font_) == text_) return;
  text_ = AttributedText(text, font_);
  textDidChange();
}

void Label::setAttributedText(const AttributedText& text) {
  text_ = text;
  textDidChange();
}

void Label::setFont(const Font& font) {
  if (font == font_ && text_.runs().size() == 1 && text_.runs().front().attributes.font == font) return;
  font_ = font;
  text_.style({0, text_.length()}, [&](TextAttributes& attributes) { attributes.font = font; });
  textDidChange();
}

void Label::setTextColor(const QColor& color) {
  textColor_ = color;
  setNeedsDisplay();
}

void Label::setHighlightedTextColor(const QColor& color) {
  highlightedColor_ = color;
  if (isHighlighted_) setNeedsDisplay();
}

void Label::setHighlighted(bool highlighted) {
  if (highlighted == isHighlighted_) return;
  isHighlighted_ = highlighted;
  if (highlightedColor_.isValid()) setNeedsDisplay();
}

void Label::setEnabled(bool enabled) {
  isEnabled_ = enabled;
  setNeedsDisplay();
}

void Label::setShadow(const QColor& color, const QSizeF& offset) {
  shadowColor_ = color;
  shadowOffset_ = offset;
  setNeedsDisplay();
}

void Label::setStyle(const ParagraphStyle& style) {
  if (style == style_) return;
  style_ = style;
  textDidChange();
}

void Label::setAlignment(TextAlignment alignment) {
  ParagraphStyle style = style_;
  style.alignment = alignment;
  setStyle(style);
}

void Label::setLineBreak(LineBreak lineBreak) {
  ParagraphStyle style = style_;
  style.lineBreak = lineBreak;
  setStyle(style);
}

void Label::setNumberOfLines(int lines) {
  if (lines == numberOfLines_) return;
  numberOfLines_ = lines;
  textDidChange();
}

void Label::setMinimumScale(double scale) {
  minimumScale_ = scale;
  textDidChange();
}

std::unique_ptr<TextLayout> Label::layOut(const QSizeF& room, int numberOfLines) const {
  // A text that may shrink takes its further lines only at its smallest.
  if (minimumScale_ < 1 && numberOfLines > 0) {
    const double width = TextLayout::measure(text_, {.lineBreak = LineBreak::kClip}, room).width();
    if (width > room.width()) {
      const double scale = std::max(minimumScale_, room.width() / width);
      AttributedText smaller = text_;
      smaller.style({0, smaller.length()}, [&](TextAttributes& attributes) {
        attributes.font = attributes.font.withSize(std::max(1.0, std::floor(attributes.font.size() * scale)));
      });
      return std::make_unique<TextLayout>(smaller, style_, room, numberOfLines);
    }
  }
  return std::make_unique<TextLayout>(text_, style_, room, numberOfLines);
}

QSizeF Label::room(const QSizeF& size) const {
  const double forgiven = font_.lineHeight() * kForgivenPart;
  return {std::max(0.0, size.width()), std::max(0.0, size.height()) + forgiven};
}

// Whether lines that were broken for one room stand just so in another.
bool Label::fits(const TextLayout& layout, const QSizeF& made, const QSizeF& room) const {
  if (made == room) return true;
  if (layout.isTruncated()) return false;
  if (minimumScale_ < 1 && room.width() > made.width()) return false;  // it may have shrunk
  constexpr double kTolerance = 0.01;
  if (layout.size().width() > room.width() + kTolerance || layout.size().height() > room.height())
    return false;
  if (layout.lineCount() == 1) return style_.alignment == TextAlignment::kLeft;
  return style_.alignment == TextAlignment::kLeft && room.width() <= made.width() + kTolerance;
}

const TextLayout& Label::layout() const {
  const QSizeF room = this->room(bounds().size());
  if (!layout_ || !fits(*layout_, layoutRoom_, room)) {
    layout_ = layOut(room, numberOfLines_);
    layoutRoom_ = room;
  }
  return *layout_;
}

QSizeF Label::sizeThatFits(const QSizeF& size) const {
  if (text_.isEmpty()) return {};
  const auto unlimited = [](double length) { return length > 0 ? length : TextLayout::kUnlimited; };
  const QSizeF room = this->room({unlimited(size.width()), TextLayout::kUnlimited});
  if (!layout_ || layoutRoom_ != room) {
    layout_ = layOut(room, numberOfLines_);
    layoutRoom_ = room;
  }
  return layout_->size();
}

QRectF Label::textRect(const QRectF& bounds, int numberOfLines) const {
  const QSizeF room = this->room(bounds.size());
  const double height = bounds.size() == this->bounds().size() && numberOfLines == numberOfLines_
                            ? layout().size().height()
                            : layOut(room, numberOfLines)->size().height();
  return {bounds.left(), bounds.center().y() - height / 2, bounds.width(), height};
}

const QColor& Label::shownColor() const {
  return isHighlighted_ && highlightedColor_.isValid() ? highlightedColor_ : textColor_;
}

void Label::draw(QPainter& painter) {
  if (text_.isEmpty()) return;
  const TextLayout& lines = layout();
  QPointF origin = textRect(bounds(), numberOfLines_).topLeft();
  drawText(painter, lines, origin);
}

void Label::drawText(QPainter& painter, const TextLayout& layout, const QPointF& origin) {
  if (shadowColor_.isValid()) {
    layout.draw(painter, origin + QPointF(shadowOffset_.width(), shadowOffset_.height()), shadowColor_);
  }
  layout.draw(painter, origin, isEnabled_ ? shownColor() : faded(shownColor(), 0.4));
}

void Label::sizeDidChange(const QSizeF& old) {
  View::sizeDidChange(old);
  setNeedsDisplay();
}
