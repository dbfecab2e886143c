#include "ui_kit/validation/validate_title_view.h"

#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "utilities/dates.h"

ValidateTitleView::ValidateTitleView()
    : SectionHeaderView({0, 0, Phone::shared().size.width(), kHeight}),
      rightLabel_(std::make_shared<Label>()) {
  const double edge = 10 + width() - 200;
  leftLabel()->setFrame({10, 0, edge - 10, kHeight});
  leftLabel()->setTextColor(white(0.6));
  rightLabel_->setFrame({edge, 0, width() - edge - 10, kHeight});
  rightLabel_->setTextColor(white(0.6));
  rightLabel_->setFont(Font::system(14));
  rightLabel_->setAlignment(TextAlignment::kRight);
  addSubview(rightLabel_);
}

void ValidateTitleView::setLeftTextWithIsSelf(bool isSelf) {
  setLeftText(localized(isSelf ? "验证通知" : "好友请求"));
}

void ValidateTitleView::setLeftText(const QString& text) { leftLabel()->setText(text); }

void ValidateTitleView::setRightTextWithUpdateTime(double since2001) {
  const double time = since2001 + kSecondsFrom1970To2001;
  rightLabel_->setText(dates::stringWithFormat(time, dates::isToday(time) ? "HH:mm" : "yyyy-MM-dd HH:mm"));
}
