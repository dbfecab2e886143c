#include "chat/input/emoticons/define_high_light_view.h"

#include "utilities/emoticon_manager.h"
#include "utilities/theme.h"

DefineHighLightView::DefineHighLightView(double width)
    : ImageView(QRectF(0, 0, width, 75)),
      pictureView_(std::make_shared<ImageView>(QRectF(5, 5, width - 10, 60))) {
  pictureView_->setContentMode(ContentMode::kAspectFit);
  addSubview(pictureView_);
  hide();
}

void DefineHighLightView::show(const QString& path) {
  hide();
  EmoticonManager::shareManager().loadAndCacheGif(path, *pictureView_);
  setAlpha(1);
}

void DefineHighLightView::hide() {
  setAlpha(0);
  pictureView_->setAnimation(nullptr);
  pictureView_->setImage({});
}

void DefineHighLightView::updateTheme() { setImage(themeImage("phiz_bg2")); }
