#pragma once

#include "platform/views/tree/image_view.h"

class Button;

// The advertisement above the feed: a strip with a button to close it.
class AdBannerView : public View {
 public:
  explicit AdBannerView(const QRectF& frame);

  std::function<void()> closeBanner;

  const std::shared_ptr<ImageView> imageContent;
  const std::shared_ptr<Button> bannerCloseBtn;
};
