#include "chat/screen/sending/latest_photo_tip_view.h"

#include "platform/base/localized.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

LatestPhotoTipView::LatestPhotoTipView(const QRectF& frame)
    : View(frame),
      tipDetailView_(std::make_shared<ImageView>(images::pngImageNamed("blue122/send_box"))),
      thumbnailView_(std::make_shared<ImageView>(QRectF(5, 34, 60, 60))) {
  frame::setMaxX(*tipDetailView_, width() - 5);
  tipDetailView_->setUserInteractionEnabled(true);
  addSubview(tipDetailView_);

  const auto title = std::make_shared<Label>(QRectF(4, 5.5, tipDetailView_->width() - 8, 0));
  title->setFont(Font::system(10));
  title->setNumberOfLines(0);
  title->setText(localized("您可能要发送的照片："));
  title->sizeToFit();
  tipDetailView_->addSubview(title);

  thumbnailView_->setContentMode(ContentMode::kAspectFill);
  thumbnailView_->setCornerRadius(3);
  thumbnailView_->setClipsToBounds(true);
  thumbnailView_->setBorder(0.5, white(0.8));
  tipDetailView_->addSubview(thumbnailView_);
}

void LatestPhotoTipView::setupWithImage(const Image& image) { thumbnailView_->setImage(image); }
