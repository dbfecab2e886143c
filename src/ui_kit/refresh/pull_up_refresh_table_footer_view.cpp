#include "ui_kit/refresh/pull_up_refresh_table_footer_view.h"

#include "platform/base/localized.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"

namespace {

constexpr double kTop = 10;
constexpr double kSide = 20;  // of the spinner, and the height of the text
constexpr double kGap = 10;

}  // namespace

PullUpRefreshTableFooterView::PullUpRefreshTableFooterView(const QRectF& frame) : View(frame) {
  infoLabel_->setText(localized("加载更多"));
  infoLabel_->setTextColor(rgb(142, 142, 146));
  infoLabel_->sizeToFit();
  const double text = infoLabel_->width();
  const double left = (Phone::shared().applicationFrame().width() - text - kGap - kSide) / 2;
  infoLabel_->setFrame({left, kTop, text, kSide});
  activityIndicator_->setFrame({left + text + kGap, kTop, kSide, kSide});
  addSubview(infoLabel_);
  addSubview(activityIndicator_);
  activityIndicator_->startAnimating();
}
