#include "ui_kit/cells/right_angle_group_cell.h"

#include "platform/views/text/label.h"
#include "ui_kit/cells/cell_look.h"
#include "utilities/geometry.h"
#include "utilities/text.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kMargin = 15;
constexpr double kGap = 5;

}  // namespace

RightAngleGroupCell::RightAngleGroupCell(CellStyle style, const QString& reuseIdentifier)
    : CellCanHideSeperator(style, reuseIdentifier) {
  setBackgroundColor(Qt::white);
  cells::showThemeSelection(*this);
}

void RightAngleGroupCell::setSectionLine(SectionLine line, std::shared_ptr<View> view) {
  if (lines_[line]) lines_[line]->removeFromSuperview();
  lines_[line] = std::move(view);
  if (lines_[line]) addSubview(lines_[line]);
}

void RightAngleGroupCell::layoutSubviews() {
  CellCanHideSeperator::layoutSubviews();
  if (style() != CellStyle::kValue1) return;
  Label& title = *textLabel();
  Label& detail = *detailTextLabel();
  const auto wanted = [this](const Label& label) {
    return std::ceil(label.sizeThatFits({TextLayout::kUnlimited, height()}).width());
  };
  // The content ends where the accessory begins.
  const double left = frame::minX(title), right = contentView()->width() - kMargin;
  double end = right;
  if (!text::isNullString(detail.text())) {
    const double free = std::max(right - left - wanted(title) - kGap, detailLabelMinWidthWhenTruncated);
    const double width = std::clamp(free, 0.0, wanted(detail));
    detail.setFrame({right - width, 0, width, height()});
    end -= width + kGap;
  }
  frame::setWidth(title, std::max(0.0, end - left));
}
