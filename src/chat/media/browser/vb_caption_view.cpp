#include "chat/media/browser/vb_caption_view.h"

#include "chat/media/browser/vb_photo.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"

VBCaptionView::VBCaptionView(const VBPhoto& photo)
    : View({0, 0, Phone::shared().size.width(), 44}),
      label_(std::make_shared<Label>(bounds().adjusted(10, 0, -10, 0))) {
  View::setBackgroundColor(white(0, 0.6));
  label_->setAutoresizing(kFlexibleWidth | kFlexibleHeight);
  label_->setAlignment(TextAlignment::kCenter);
  label_->setNumberOfLines(3);
  label_->setFont(Font::system(17));
  label_->setTextColor(Qt::white);
  label_->setShadow(Qt::black, {1, 1});
  label_->setText(photo.caption.isEmpty() ? " " : photo.caption);
  addSubview(label_);
}

QSizeF VBCaptionView::sizeThatFits(const QSizeF& size) const {
  return {size.width(), label_->sizeThatFits({size.width() - 20, 9999}).height() + 20};
}
