#include "chat/media/pickers/kpipc_normal_view.h"

#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "utilities/geometry.h"
#include "utilities/text.h"
#include "utilities/theme.h"

KPIPCNormalView::KPIPCNormalView(double height)
    : Control({0, 0, 140, height}),
      iconView_(std::make_shared<ImageView>(themeImage("blue122/Tab_n"))),
      titleLabel_(std::make_shared<Label>()) {
  iconView_->setHighlightedImage(themeImage("Tab_y"));
  frame::setCenterY(*iconView_, height / 2);
  titleLabel_->setFont(Font::system(16));
  titleLabel_->setTextColor(white(0.5));
  titleLabel_->setHighlightedTextColor(Qt::white);
  addSubview(iconView_);
  addSubview(titleLabel_);
  updateWithSize(0);
}

void KPIPCNormalView::updateWithSize(qint64 bytes) {
  titleLabel_->setText(bytes > 0 ? QString("原图 (%1)").arg(text::getUnitOfSize(bytes)) : QString("原图"));
  titleLabel_->setFrame(
      {frame::maxX(*iconView_) + 5, 0, titleLabel_->sizeThatFits({1000, height()}).width(), height()});
  frame::setWidth(*this, frame::maxX(*titleLabel_) + 10);
}

void KPIPCNormalView::stateDidChange() {
  Control::stateDidChange();
  iconView_->setHighlighted(isSelected());
  titleLabel_->setHighlighted(isSelected());
}
