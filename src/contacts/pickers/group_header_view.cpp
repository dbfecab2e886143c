#include "contacts/pickers/group_header_view.h"

#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/people/selection_mark.h"
#include "utilities/geometry.h"

GroupHeaderView::GroupHeaderView(const QString& imageName, const QString& title)
    : Control({0, 0, Phone::shared().applicationFrame().width(), kHeight}),
      titleLabel_(std::make_shared<Label>()),
      imageView_(std::make_shared<ImageView>(images::pngImageNamed(imageName))) {
  setBackgroundColor(Qt::white);
  for (const double y : {-0.5, kHeight - 0.5}) {
    const auto separator = std::make_shared<View>(QRectF(0, y, width(), 0.5));
    separator->setBackgroundColor(rgb(200, 199, 204));
    addSubview(separator);
  }
  titleLabel_->setText(title);
  titleLabel_->setLineBreak(LineBreak::kTruncateMiddle);  // groups of one kind differ at their end
  addSubview(titleLabel_);
  addSubview(imageView_);
}

void GroupHeaderView::setRightButton(bool isSelectAble, bool isSelect, Action pressed) {
  rightButton_ = std::make_shared<Button>(QRectF(0, 0, kHeight, kHeight));
  const Image mark = selectionMark(isSelectAble, isSelect);
  rightButton_->setImage(mark);
  rightButton_->setImage(mark, kHighlighted);
  rightButton_->setCenter({width() - 10 - mark.size().width() / 2, kHeight / 2});
  rightButton_->addAction(ControlEvent::kTouchUpInside, std::move(pressed));
  addSubview(rightButton_);
}

void GroupHeaderView::layoutSubviews() {
  Control::layoutSubviews();
  frame::setOrigin(*imageView_, {12, (height() - imageView_->height()) / 2});
  const double left = frame::maxX(*imageView_) + 9;
  const double right = rightButton_ ? frame::minX(*rightButton_) - 9 : width() - 15;
  titleLabel_->setFrame({left, 0, right - left, height()});
}
