#include "ui_kit/advertising/ad_banner_view.h"

#include "platform/views/controls/button.h"
#include "utilities/theme.h"

AdBannerView::AdBannerView(const QRectF& frame)
    : View(frame),
      imageContent(std::make_shared<ImageView>(QRectF(0, 0, 300, 50))),
      bannerCloseBtn(std::make_shared<Button>(QRectF(frame.right() - 40, frame.height() / 2 - 16, 32, 32))) {
  addSubview(imageContent);
  bannerCloseBtn->setImage(themeImage("blue122/Extension_Close"));
  bannerCloseBtn->addAction(ControlEvent::kTouchUpInside, [this](Control&) {
    if (closeBanner) closeBanner();
  });
  addSubview(bannerCloseBtn);
}
