#include "platform/views/lists/table_view_cell.h"

#include "platform/views/motion/animation.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kMargin = 15;
constexpr double kEditWidth = 38;
constexpr double kSeconds = 0.3;
constexpr double kHairline = 0.5;
constexpr double kValue2Width = 91;

Image chevron() {
  static const Image image({8, 13}, [](QPainter& painter, const QRectF& target) {
    painter.setBrush(Qt::NoBrush);
    painter.setPen(QPen(rgb(199, 202, 206), 2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolyline(
        QPolygonF({target.topLeft() + QPointF(1.5, 1.5), target.topLeft() + QPointF(6.5, 6.5),
                   target.topLeft() + QPointF(1.5, 11.5)}));
  });
  return image;
}

void drawTick(QPainter& painter, const QPointF& middle, const QColor& color) {
  painter.setBrush(Qt::NoBrush);
  painter.setPen(QPen(color, 2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  painter.drawPolyline(
      QPolygonF({middle + QPointF(-4.8, 0.4), middle + QPointF(-1.4, 3.8), middle + QPointF(4.8, -3.4)}));
}

Image checkmark() {
  static const Image image({14, 12}, [](QPainter& painter, const QRectF& target) {
    drawTick(painter, target.center(), palette::tint());
  });
  return image;
}

Image mark(bool isSelected) {
  static const Image open({22, 22}, [](QPainter& painter, const QRectF& target) {
    painter.setBrush(Qt::white);
    painter.setPen(QPen(rgb(199, 202, 206), 1));
    painter.drawEllipse(target.adjusted(0.5, 0.5, -0.5, -0.5));
  });
  static const Image filled({22, 22}, [](QPainter& painter, const QRectF& target) {
    painter.setBrush(palette::tint());
    painter.setPen(Qt::NoPen);
    painter.drawEllipse(target);
    drawTick(painter, target.center(), Qt::white);
  });
  return isSelected ? filled : open;
}

std::shared_ptr<View> makeLine() {
  auto line = std::make_shared<View>();
  line->setUserInteractionEnabled(false);
  return line;
}

}  // namespace

TableViewCell::TableViewCell(CellStyle style, const QString& reuseIdentifier)
    : style_(style), reuseIdentifier_(reuseIdentifier), content_(std::make_shared<View>()) {
  setBackgroundColor(Qt::white);
  addSubview(content_);
}

TableViewCell::~TableViewCell() = default;

std::shared_ptr<Label> TableViewCell::makeLabel(const Font& font, const QColor& color) {
  auto label = std::make_shared<Label>();
  label->setFont(font);
  label->setTextColor(color);
  label->setHighlighted(isHighlighted_ || isSelected_);
  content_->addSubview(label);
  setNeedsLayout();
  return label;
}

Label* TableViewCell::textLabel() {
  if (!text_) {
    const bool isSmall = style_ == CellStyle::kValue2;
    text_ = makeLabel(Font::system(isSmall ? 12 : 17), isSmall ? palette::tint() : palette::text());
    if (isSmall) text_->setAlignment(TextAlignment::kRight);
  }
  return text_.get();
}

Label* TableViewCell::detailTextLabel() {
  if (!detail_ && style_ != CellStyle::kDefault) {
    detail_ = makeLabel(Font::system(style_ == CellStyle::kValue1 ? 17 : 12),
                        style_ == CellStyle::kValue2 ? palette::text() : palette::secondaryText());
    if (style_ == CellStyle::kValue1) detail_->setAlignment(TextAlignment::kRight);
  }
  return detail_.get();
}

ImageView* TableViewCell::imageView() {
  if (!image_) {
    image_ = std::make_shared<ImageView>();
    content_->addSubview(image_);
  }
  return image_.get();
}

ImageView* TableViewCell::editMark() const { return mark_.get(); }

void TableViewCell::setAccessoryView(std::shared_ptr<View> view) {
  if (accessory_ == view) return;
  if (accessory_) accessory_->removeFromSuperview();
  accessory_ = std::move(view);
  if (accessory_) holder().addSubview(accessory_);
  setNeedsLayout();
}

void TableViewCell::setAccessoryType(CellAccessory type) {
  if (accessoryType_ == type) return;
  accessoryType_ = type;
  if (!standardAccessory_) {
    standardAccessory_ = std::make_shared<ImageView>();
    standardAccessory_->setUserInteractionEnabled(false);
    holder().addSubview(standardAccessory_);
  }
  standardAccessory_->setImage(type == CellAccessory::kCheckmark ? checkmark() : chevron());
  setNeedsLayout();
}

void TableViewCell::setBackgroundView(std::shared_ptr<View> view) {
  if (background_ && background_ != view) background_->removeFromSuperview();
  background_ = std::move(view);
  if (background_) insertSubview(background_, 0);
  setNeedsLayout();
}

void TableViewCell::setSelectedBackgroundView(std::shared_ptr<View> view) {
  if (selectedBackground_ && selectedBackground_ != view) selectedBackground_->removeFromSuperview();
  selectedBackground_ = std::move(view);
  showSelection(false);
}

void TableViewCell::setContentHolder(const std::shared_ptr<View>& holder) {
  holder_ = holder;
  for (const auto& view : {content_, accessory_, std::shared_ptr<View>(standardAccessory_)}) {
    if (view) holder->addSubview(view);
  }
}

// Highlight and selection.

void TableViewCell::setHighlighted(bool highlighted, bool animated) {
  if (isHighlighted_ == highlighted) return;
  isHighlighted_ = highlighted;
  showSelection(animated);
}

void TableViewCell::setSelected(bool selected, bool animated) {
  if (isSelected_ == selected) return;
  isSelected_ = selected;
  if (mark_) mark_->setImage(mark(selected));
  showSelection(animated);
}

void TableViewCell::showSelection(bool animated) {
  // In editing mode the mark tells.
  const bool isShown =
      selectionStyle_ != CellSelectionStyle::kNone && !isEditing_ && (isHighlighted_ || isSelected_);
  for (const auto& label : {text_, detail_}) {
    if (label) label->setHighlighted(isShown);
  }
  if (isShown && !selectedBackground_) {
    selectedBackground_ = std::make_shared<View>();
    selectedBackground_->setBackgroundColor(rgb(226, 229, 233));
  }
  if (!selectedBackground_) return;
  selectedBackground_->setUserInteractionEnabled(false);
  const auto view = selectedBackground_;
  if (isShown) {
    withoutAnimation([&] {
      insertSubview(view, background_ ? 1 : 0);
      view->setFrame(bounds());
    });
  }
  if (animated && view->superview()) {
    withoutAnimation([&] { view->setAlpha(isShown ? 0 : 1); });
    animate(
        {kSeconds}, [&] { view->setAlpha(isShown ? 1 : 0); },
        [view](bool) {
          if (view->alpha() == 0) view->removeFromSuperview();
        });
  } else {
    withoutAnimation([&] { view->setAlpha(isShown ? 1 : 0); });
    if (!isShown) view->removeFromSuperview();
  }
}

// Editing.

void TableViewCell::setEditing(bool editing, bool animated) {
  if (isEditing_ == editing) return;
  willTransitionToState(editing ? kShowingEditControl : kDefaultState);
  isEditing_ = editing;
  if (editing && !editControl_) {
    editControl_ = std::make_shared<View>(QRectF(-kEditWidth, 0, kEditWidth, height()));
    editControl_->setUserInteractionEnabled(false);
    mark_ = std::make_shared<ImageView>();
    editControl_->addSubview(mark_);
    addSubview(editControl_);
  }
  if (editing) mark_->setImage(mark(isSelected_));
  showSelection(false);
  setNeedsLayout();
  if (animated) animate({kSeconds}, [this] { layoutIfNeeded(); });
}

void TableViewCell::setIndentationLevel(int level) {
  if (std::exchange(indentationLevel_, level) != level) setNeedsLayout();
}

void TableViewCell::setIndentationWidth(double width) {
  if (std::exchange(indentationWidth_, width) != width) setNeedsLayout();
}

// Lines.

void TableViewCell::setSeparatorHidden(bool hidden) {
  isSeparatorHidden_ = hidden;
  layoutLines();
}

void TableViewCell::setSeparatorInset(double left) {
  separatorInset_ = left;
  layoutLines();
}

void TableViewCell::setLines(const Lines& lines) {
  if (lines_ == lines) return;
  lines_ = lines;
  layoutLines();
}

void TableViewCell::layoutLines() {
  const auto place = [this](std::shared_ptr<View>& line, bool isShown, const QRectF& frame) {
    if (!isShown) {
      if (line) line->setHidden(true);
      return;
    }
    if (!line) addSubview(line = makeLine());
    if (subviews().back() != line) bringSubviewToFront(line.get());
    line->setHidden(false);
    line->setBackgroundColor(lines_.color);
    line->setFrame(frame);
  };
  const bool hasLines = lines_.style == SeparatorStyle::kSingleLine;
  const double inset = lines_.isLast ? 0 : separatorInset_ >= 0 ? separatorInset_ : lines_.inset;
  place(bottomLine_, hasLines && !isSeparatorHidden_,
        {inset, height() - kHairline, std::max(0.0, width() - inset), kHairline});
  place(topLine_, hasLines && lines_.hasTopLine, {0, 0, width(), kHairline});
}

// Layout.

void TableViewCell::layoutSubviews() {
  View::layoutSubviews();
  if (background_) background_->setFrame(bounds());
  if (selectedBackground_ && selectedBackground_->superview()) selectedBackground_->setFrame(bounds());
  const double left = isEditing_ ? kEditWidth : 0;
  const double right = layoutAccessory();
  content_->setFrame({left, 0, std::max(0.0, right - left), height()});
  if (editControl_) {
    editControl_->setFrame({left - kEditWidth, 0, kEditWidth, height()});
    const QSizeF size = mark_->sizeThatFits({});
    mark_->setFrame({std::round(kMargin + (kEditWidth - kMargin - size.width()) / 2),
                     std::round((height() - size.height()) / 2), size.width(), size.height()});
  }
  layoutText();
  layoutLines();
}

// Gives the right edge of the content.
double TableViewCell::layoutAccessory() {
  if (standardAccessory_) standardAccessory_->setHidden(accessory_ || accessoryType_ == CellAccessory::kNone);
  View* const view = accessory_                               ? accessory_.get()
                     : accessoryType_ != CellAccessory::kNone ? standardAccessory_.get()
                                                              : nullptr;
  if (!view) return width();
  const QSizeF size = accessory_ ? view->frame().size() : view->sizeThatFits({});
  const double x = width() - kMargin - size.width();
  view->setFrame({x, std::round((height() - size.height()) / 2), size.width(), size.height()});
  return x;
}

void TableViewCell::layoutText() {
  const double width = content_->width(), height = content_->height();
  double left = kMargin + indentationLevel_ * indentationWidth_;
  if (image_) {
    QSizeF size = image_->sizeThatFits({});
    if (size.height() > height && size.height() > 0) size *= height / size.height();
    image_->setFrame({left, std::round((height - size.height()) / 2), size.width(), size.height()});
    if (!size.isEmpty()) left += size.width() + kMargin;
  }
  // Next to an accessory the text needs less air.
  const double right =
      width - (width < this->width() - (isEditing_ ? kEditWidth : 0) ? kMargin / 2 : kMargin);
  const double room = std::max(0.0, right - left);
  const auto fitting = [&](const std::shared_ptr<Label>& label) {
    return label && !label->text().isEmpty() ? label->sizeThatFits({room, height}) : QSizeF(0, 0);
  };
  const QSizeF text = fitting(text_), detail = fitting(detail_);
  switch (style_) {
    case CellStyle::kDefault:
      if (text_) text_->setFrame({left, 0, room, height});
      break;
    case CellStyle::kValue1: {
      // The title wins; the detail takes what is left.
      const double titleWidth = std::min(room, std::ceil(text.width()));
      const double gap = titleWidth > 0 ? 6 : 0;
      const double detailWidth = std::min(std::ceil(detail.width()), std::max(0.0, room - titleWidth - gap));
      if (text_) text_->setFrame({left, 0, titleWidth, height});
      if (detail_) detail_->setFrame({right - detailWidth, 0, detailWidth, height});
      break;
    }
    case CellStyle::kValue2:
      if (text_) text_->setFrame({left, 0, std::min(room, kValue2Width), height});
      if (detail_) {
        const double start = std::min(right, left + kValue2Width + 6);
        detail_->setFrame({start, 0, right - start, height});
      }
      break;
    case CellStyle::kSubtitle: {
      constexpr double kBetween = 3;
      const bool hasBoth = text.height() > 0 && detail.height() > 0;
      const double top =
          std::round((height - text.height() - detail.height() - (hasBoth ? kBetween : 0)) / 2);
      if (text_) text_->setFrame({left, top, room, text.height()});
      if (detail_) {
        detail_->setFrame({left, top + text.height() + (hasBoth ? kBetween : 0), room, detail.height()});
      }
      break;
    }
  }
}
