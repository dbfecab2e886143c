#include "platform/views/text/link_label.h"

#include "platform/views/touches/touch.h"
#include "platform/views/tree/color.h"

LinkLabel::LinkLabel() : LinkLabel(QRectF()) {}

LinkLabel::LinkLabel(const QRectF& frame) : Label(frame) {
  View::setUserInteractionEnabled(true);
  setNumberOfLines(0);
  setLineBreak(LineBreak::kWordWrap);
  linkStyle_.color = palette::tint();
  pressedStyle_.fill = faded(palette::tint(), 0.2);
  pressedStyle_.cornerRadius = 2;
}

QSizeF LinkLabel::sizeForText(const AttributedText& text, const ParagraphStyle& style, const QSizeF& limit,
                              int numberOfLines) {
  return TextLayout::measure(text, style, limit, numberOfLines);
}

void LinkLabel::setText(const QString& text, const std::function<void(AttributedText&)>& edit) {
  AttributedText attributed(text, TextAttributes{.font = font()});
  if (edit) edit(attributed);
  setAttributedText(attributed);
}

void LinkLabel::setAttributedText(const AttributedText& text) {
  links_.clear();
  pressed_.reset();
  Label::setAttributedText(text);
}

void LinkLabel::setVerticalAlignment(VerticalAlignment alignment) {
  verticalAlignment_ = alignment;
  setNeedsDisplay();
}

void LinkLabel::addLinks(const std::vector<LabelLink>& links) {
  AttributedText styled = attributedText();
  for (const LabelLink& link : links) {
    if (link.range.location < 0 || link.range.isEmpty() || link.range.end() > text().size()) continue;
    links_.push_back(link);
    styled.style(link.range, [this](TextAttributes& attributes) {
      if (linkStyle_.color.isValid()) attributes.color = linkStyle_.color;
      attributes.isUnderlined = linkStyle_.isUnderlined;
    });
  }
  Label::setAttributedText(styled);
}

LinkLabel::Lines LinkLabel::lines() const {
  return {layout(), textRect(bounds(), numberOfLines()).topLeft()};
}

int LinkLabel::characterAt(const QPointF& point) const {
  if (!bounds().contains(point)) return -1;
  const auto [layout, origin] = lines();
  return layout.characterAt(point - origin);
}

const LabelLink* LinkLabel::linkAt(const QPointF& point) const {
  if (links_.empty()) return nullptr;
  const int character = characterAt(point);
  if (character < 0) return nullptr;
  for (auto link = links_.rbegin(); link != links_.rend(); ++link) {
    if (link->range.contains(character)) return &*link;
  }
  return nullptr;
}

QRectF LinkLabel::textRect(const QRectF& bounds, int numberOfLines) const {
  QRectF rect = Label::textRect(bounds, numberOfLines);
  if (verticalAlignment_ == VerticalAlignment::kTop) rect.moveTop(bounds.top());
  if (verticalAlignment_ == VerticalAlignment::kBottom) rect.moveBottom(bounds.bottom());
  return rect;
}

void LinkLabel::press(std::optional<LabelLink> link) {
  if (pressed_ == link) return;
  pressed_ = std::move(link);
  setNeedsDisplay();
}

std::vector<QRectF> LinkLabel::pressPlaces() const {
  std::vector<QRectF> places = Label::pressPlaces();
  if (links_.empty()) return places;
  const auto [layout, origin] = lines();
  for (const LabelLink& link : links_) {
    const auto rects = layout.rects(link.range);
    if (!rects.empty()) places.push_back(rects.front().translated(origin));
  }
  return places;
}

void LinkLabel::touchesBegan(Touch& touch) {
  if (const LabelLink* link = linkAt(touch.location(this))) {
    press(*link);
  } else {
    Label::touchesBegan(touch);
  }
}

void LinkLabel::touchesMoved(Touch& touch) {
  if (!pressed_) {
    Label::touchesMoved(touch);
    return;
  }
  const LabelLink* link = linkAt(touch.location(this));
  if (!link || *link != *pressed_) press({});
}

void LinkLabel::touchesEnded(Touch& touch) {
  if (!pressed_) {
    Label::touchesEnded(touch);
    return;
  }
  const LabelLink link = *pressed_;
  press({});
  ask(delegate, &LinkLabelDelegate::didSelectLink, *this, link);
}

void LinkLabel::touchesCancelled(Touch& touch) {
  if (!pressed_) Label::touchesCancelled(touch);
  press({});
}

void LinkLabel::drawText(QPainter& painter, const TextLayout& layout, const QPointF& origin) {
  if (pressed_) drawLinkBackground(painter, layout, origin, *pressed_);
  Label::drawText(painter, layout, origin);
}

void LinkLabel::drawLinkBackground(QPainter& painter, const TextLayout& layout, const QPointF& origin,
                                   const LabelLink& link) {
  const LinkStyle& style = pressedStyle_;
  painter.setBrush(style.fill.isValid() ? QBrush(style.fill) : QBrush(Qt::NoBrush));
  painter.setPen(style.stroke.isValid() && style.lineWidth > 0 ? QPen(style.stroke, style.lineWidth)
                                                               : QPen(Qt::NoPen));
  const double half = style.lineWidth / 2;
  for (const QRectF& rect : layout.rects(link.range)) {
    const QRectF box = rect.translated(origin).marginsAdded(style.padding).adjusted(half, half, -half, -half);
    painter.drawRoundedRect(box, style.cornerRadius, style.cornerRadius);
  }
}
