#include "chat/input/emoticons/high_light_view.h"

#include "utilities/theme.h"

HighLightView::HighLightView()
    : ImageView(QRectF(0, 0, 40, 45)), gifImageView_(std::make_shared<ImageView>(QRectF(0, 0, 27, 27))) {
  setContentMode(ContentMode::kCenter);
  gifImageView_->setCenter({21, 19.5});
  addSubview(gifImageView_);
  updateTheme();
}

void HighLightView::updateTheme() { setImage(themeImage("phiz_bg")); }
