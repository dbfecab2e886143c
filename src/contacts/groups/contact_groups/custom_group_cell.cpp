#include "contacts/groups/contact_groups/custom_group_cell.h"

#include "contacts/groups/group_list_look.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "utilities/geometry.h"

CustomGroupCell::CustomGroupCell(const QString& reuseIdentifier)
    : CustomCell(CellStyle::kSubtitle, reuseIdentifier) {
  setSeparatorInset(0);
  group_list_look::style(*textLabel(), 18, Qt::black);
  textLabel()->setLineBreak(LineBreak::kTruncateMiddle);  // groups of one kind differ at their end
  group_list_look::style(*detailTextLabel(), 14, white(0.5));
  contentView()->addSubview(leftButton);
  contentView()->addSubview(topLineView_);
  setAccessoryView(rightButton);
  setIsShowTopLine(false);
}

void CustomGroupCell::layoutSubviews() {
  rightButton->sizeToFit();
  CustomCell::layoutSubviews();
  topLineView_->setFrame({0, 0, width(), 0.5});
  leftButton->sizeToFit();
  frame::setOrigin(*leftButton, {12, (height() - leftButton->height()) / 2});

  textLabel()->sizeToFit();
  const double left = frame::maxX(*leftButton) + 10, line = textLabel()->height();
  textLabel()->setFrame({left, (height() - line) / 2, frame::minX(*rightButton) - 10 - left, line});

  const double touchable = rightButton->width() + 20;
  rightButton->setFrame({width() - touchable, 0, touchable, height()});
}
