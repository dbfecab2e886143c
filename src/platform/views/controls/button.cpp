#include "platform/views/controls/button.h"

#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"

#include <cmath>

Button::Button(Kind kind) : Button(QRectF(), kind) {}

Button::Button(const QRectF& frame, Kind kind)
    : Control(frame),
      kind_(kind),
      titleLabel_(std::make_shared<Label>()),
      imageView_(std::make_shared<ImageView>()) {
  titleLabel_->setFont(Font::system(kind == Kind::kSystem ? 17 : 18));
  titleLabel_->setLineBreak(LineBreak::kTruncateMiddle);
  titleColors_[kNormal] = kind == Kind::kSystem ? palette::tint() : QColor(Qt::white);
  if (kind == Kind::kSystem) titleColors_[kDisabled] = palette::disabledText();
}

Button::~Button() = default;

template <class T>
const T* Button::find(const ByState<T>& values, unsigned state) {
  for (const unsigned wanted : {state, state & ~kHighlighted, state & kDisabled, unsigned{kNormal}}) {
    if (const auto found = values.find(wanted); found != values.end()) return &found->second;
  }
  return nullptr;
}

void Button::setTitle(const QString& title, unsigned state) {
  setAttributedTitle(AttributedText(title, titleLabel_->font()), state);
}

void Button::setAttributedTitle(const AttributedText& title, unsigned state) {
  titles_[state] = title;
  apply();
}

void Button::setTitleColor(const QColor& color, unsigned state) {
  titleColors_[state] = color;
  apply();
}

void Button::setImage(const Image& image, unsigned state) {
  images_[state] = image;
  apply();
}

void Button::setBackgroundImage(const Image& image, unsigned state) {
  backgrounds_[state] = image;
  setNeedsDisplay();
}

QString Button::title(unsigned state) const {
  const AttributedText* title = find(titles_, state);
  return title ? title->string() : QString();
}

Image Button::image(unsigned state) const {
  const Image* image = find(images_, state);
  return image ? *image : Image();
}

Image Button::backgroundImage(unsigned state) const {
  const Image* image = find(backgrounds_, state);
  return image ? *image : Image();
}

void Button::setFont(const Font& font) {
  for (auto& [state, title] : titles_) {
    title.style({0, title.length()}, [&](TextAttributes& attributes) { attributes.font = font; });
  }
  titleLabel_->setFont(font);
  apply();
}

void Button::setHorizontalAlignment(HorizontalAlignment alignment) {
  horizontal_ = alignment;
  setNeedsLayout();
}

void Button::setVerticalAlignment(VerticalAlignment alignment) {
  vertical_ = alignment;
  setNeedsLayout();
}

void Button::setContentInsets(const QMarginsF& insets) {
  contentInsets_ = insets;
  setNeedsLayout();
}

void Button::setTitleInsets(const QMarginsF& insets) {
  titleInsets_ = insets;
  setNeedsLayout();
}

void Button::setImageInsets(const QMarginsF& insets) {
  imageInsets_ = insets;
  setNeedsLayout();
}

void Button::stateDidChange() {
  Control::stateDidChange();
  apply();
}

// Puts what belongs to the present state into label and image view. They join the tree when there is
// something to show: most buttons have only one of them.
void Button::apply() {
  const unsigned now = state();
  if (const AttributedText* title = find(titles_, now); title && *title != titleLabel_->attributedText()) {
    titleLabel_->setAttributedText(*title);
  }
  if (const QColor* color = find(titleColors_, now)) {
    const bool isPale = kind_ == Kind::kSystem && isHighlighted() && !titleColors_.contains(now);
    titleLabel_->setTextColor(isPale ? faded(*color, 0.3) : *color);
  }
  if (const Image* image = find(images_, now)) imageView_->setImage(*image);
  if (!titleLabel_->superview() && !titleLabel_->text().isEmpty()) addSubview(titleLabel_);
  if (!imageView_->superview() && !imageView_->image().isNull()) insertSubview(imageView_, 0);
  // Only pictures without one of their own for this state fade; text is drawn pale instead.
  const bool hasOwn = images_.contains(now);
  imageView_->setAlpha(hasOwn || now == kNormal || now == kSelected ? 1 : isEnabled() ? 0.55 : 0.4);
  setNeedsLayout();
  setNeedsDisplay();
}

QRectF Button::contentRect() const { return bounds().marginsRemoved(contentInsets_); }

QSizeF Button::titleSize(double width) const {
  if (titleLabel_->text().isEmpty()) return {};
  const QSizeF size = titleLabel_->sizeThatFits({std::max(1.0, width), 0});
  return {std::min(width, size.width()), size.height()};
}

// Picture and title stand side by side as one block, which is aligned; `x` is where this part begins in it.
QRectF Button::place(const QSizeF& size, const QRectF& area, double x, double total) const {
  double left = area.left() + x;
  if (horizontal_ == HorizontalAlignment::kCenter) left = area.center().x() - total / 2 + x;
  if (horizontal_ == HorizontalAlignment::kRight) left = area.right() - total + x;
  double top = area.center().y() - size.height() / 2;
  if (vertical_ == VerticalAlignment::kTop) top = area.top();
  if (vertical_ == VerticalAlignment::kBottom) top = area.bottom() - size.height();
  return {QPointF(left, top), size};
}

QRectF Button::imageRect(const QRectF& content) const {
  const QRectF area = content.marginsRemoved(imageInsets_);
  QSizeF size = image(state()).size();
  if (size.isEmpty()) return {};
  if (size.width() > area.width() || size.height() > area.height()) {
    size = size.scaled(area.size(), Qt::KeepAspectRatio);
  }
  if (horizontal_ == HorizontalAlignment::kFill) size.setWidth(area.width());
  if (vertical_ == VerticalAlignment::kFill) size.setHeight(area.height());
  const double title = titleSize(std::max(0.0, area.width() - size.width())).width();
  return place(size, area, 0, size.width() + title);
}

QRectF Button::titleRect(const QRectF& content) const {
  const QRectF area = content.marginsRemoved(titleInsets_);
  const double image = std::min(this->image(state()).size().width(), content.width());
  const QSizeF size = titleSize(std::max(0.0, area.width() - image));
  return place(size, area, image, image + size.width());
}

QSizeF Button::sizeThatFits(const QSizeF&) const {
  const QSizeF picture = image(state()).size();
  const QSizeF title = titleSize(TextLayout::kUnlimited);
  QSizeF size(picture.width() + title.width(), std::max(picture.height(), title.height()));
  size = size.expandedTo(backgroundImage(state()).size());
  return {std::ceil(size.width() + contentInsets_.left() + contentInsets_.right()),
          std::ceil(size.height() + contentInsets_.top() + contentInsets_.bottom())};
}

void Button::layoutSubviews() {
  Control::layoutSubviews();
  const QRectF content = contentRect();
  if (imageView_->superview()) imageView_->setFrame(imageRect(content));
  if (titleLabel_->superview()) titleLabel_->setFrame(titleRect(content));
}

void Button::draw(QPainter& painter) {
  const unsigned now = state();
  if (const Image* background = find(backgrounds_, now)) {
    background->draw(painter, bounds());
    const bool isPressedPlain = isHighlighted() && !backgrounds_.contains(now);
    if (isPressedPlain && clipsToBounds()) painter.fillRect(bounds(), white(0, 0.12));
  }
  if (glows_ && isHighlighted()) {
    const QPointF middle = bounds().center();
    const double radius = std::max(width(), height()) * 0.8;
    QRadialGradient glow(middle, radius);
    glow.setColorAt(0, white(1, 0.6));
    glow.setColorAt(1, white(1, 0));
    painter.setPen(Qt::NoPen);
    painter.setBrush(glow);
    painter.drawEllipse(middle, radius, radius);
  }
}
