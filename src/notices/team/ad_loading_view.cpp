#include "notices/team/ad_loading_view.h"

#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"

AdLoadingView::AdLoadingView(const QRectF& frame)
    : View(frame),
      loadingViewBackgroundView(std::make_shared<View>(QRectF(0, 0, Phone::shared().size.width() / 2, 30))),
      activityView(std::make_shared<Spinner>(Spinner::Kind::kWhite)) {
  setUserInteractionEnabled(false);
  loadingViewBackgroundView->setCornerRadius(15);
  loadingViewBackgroundView->setBackgroundColor(white(0, 0.4));
  addSubview(loadingViewBackgroundView);
  addSubview(activityView);
  setNeedsLayout();
}

void AdLoadingView::layoutSubviews() {
  loadingViewBackgroundView->setCenter(bounds().center());
  activityView->setCenter(bounds().center());
}
