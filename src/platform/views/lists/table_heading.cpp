#include "platform/views/lists/table_heading.h"

#include "platform/views/tree/color.h"

namespace {

constexpr double kHeadingMargin = 15;
constexpr double kGap = 7;  // between a grouped title and its rows

}  // namespace

std::shared_ptr<TableHeading> TableHeading::make(const QString& title, bool isGrouped, bool isHeader) {
  auto heading = std::make_shared<TableHeading>();
  heading->isGrouped_ = isGrouped;
  heading->isHeader_ = isHeader;
  heading->label_ = std::make_shared<Label>();
  heading->label_->setText(title);
  heading->label_->setFont(isGrouped ? Font::system(13) : Font::boldSystem(14));
  heading->label_->setTextColor(isGrouped ? palette::secondaryText() : palette::text());
  if (isGrouped) heading->label_->setNumberOfLines(0);
  if (!isGrouped) heading->setBackgroundColor(rgb(244, 245, 247));
  heading->addSubview(heading->label_);
  return heading;
}

void TableHeading::layoutSubviews() {
  const double room = width() - 2 * kHeadingMargin;
  if (!isGrouped_) return label_->setFrame({kHeadingMargin, 0, room, height()});
  const double text = label_->sizeThatFits({room, height()}).height();
  label_->setFrame({kHeadingMargin, isHeader_ ? height() - kGap - text : kGap, room, text});
}
