#include "notices/team/ad_bottom_loading_view.h"

#include "platform/base/localized.h"
#include "platform/views/text/label.h"

AdBottomLoadingView::AdBottomLoadingView(const QRectF& frame)
    : AdLoadingView(frame), noticeMessageLabel(std::make_shared<Label>()) {
  noticeMessageLabel->setText(localized("信息收取中"));
  noticeMessageLabel->setFont(Font::system(16));
  noticeMessageLabel->setTextColor(Qt::white);
  noticeMessageLabel->sizeToFit();
  addSubview(noticeMessageLabel);
}

void AdBottomLoadingView::layoutSubviews() {
  AdLoadingView::layoutSubviews();
  activityView->setCenter(bounds().center() - QPointF(noticeMessageLabel->width() / 2, 0));
  noticeMessageLabel->setCenter(bounds().center() + QPointF(activityView->width() / 2, 0));
}
