#include "ui_kit/controls/qxr_search_bar.h"

#include "platform/base/localized.h"
#include "platform/views/controls/button.h"
#include "platform/views/motion/animation.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"

QXRSearchBar::QXRSearchBar(const QRectF& frame)
    : SearchBar({frame.topLeft(), QSizeF(Phone::shared().applicationFrame().width(), frame.height())}) {
  setBackgroundColor(rgb(201, 201, 206));
  textField()->setBackgroundImage(Image::solid(Qt::white, {20, 20}, 5));
  textField()->setFont(Font::system(14));
  textField()->setTextColor(rgb(179, 179, 179));
  cancelButton()->setTitle(localized("cancel"));
}

void QXRSearchBar::setFrame(const QRectF& frame) {
  if (frame.width() == Phone::shared().applicationFrame().width()) SearchBar::setFrame(frame);
}

void QXRSearchBar::setEnable(bool enable) {
  if (!dimingView_) {
    if (enable) return;
    dimingView_ = std::make_shared<View>(bounds());
    dimingView_->setCornerRadius(5);
    dimingView_->setBackgroundColor(white(0, 0.1));
    dimingView_->setAlpha(0);
    addSubview(dimingView_);
  }
  animate({0.3}, [&] { dimingView_->setAlpha(enable ? 0 : 1); });
}
