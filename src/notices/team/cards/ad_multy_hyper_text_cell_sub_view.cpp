#include "notices/team/cards/ad_multy_hyper_text_cell_sub_view.h"

#include "notices/team/models/ad_hyper_text_message.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/image_view.h"
#include "transfer/web_cache/web_pictures.h"
#include "utilities/images.h"

AdMultyHyperTextCellSubView::AdMultyHyperTextCellSubView()
    : imageView(std::make_shared<ImageView>()),
      titleLabel(std::make_shared<Label>()),
      separatorLine(std::make_shared<View>()) {
  imageView->setContentMode(ContentMode::kAspectFill);
  imageView->setClipsToBounds(true);
  titleLabel->setNumberOfLines(0);
  separatorLine->setBackgroundColor(rgb(217, 217, 217));
  addSubview(imageView);
  addSubview(titleLabel);
  addSubview(separatorLine);
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([this](GestureRecognizer&) {
    if (cellSubviewTap) cellSubviewTap();
  });
  addGestureRecognizer(tap);
}

void AdMultyHyperTextCellSubView::setOne(const AdHyperTextMessageOne& one, bool isFirst) {
  constexpr double kSide = AdHyperTextMessage::kThumbnailSide;
  web_pictures::show(imageView, one.cover, images::pngImageNamed("default_icon"));
  imageView->setFrame(isFirst ? bounds().adjusted(10, 10, -10, -10)
                              : QRectF(width() - 10 - kSide, 10, kSide, kSide));
  titleLabel->setText(one.title);
  titleLabel->setFont(isFirst ? AdHyperTextMessage::kTitleFont : AdHyperTextMessage::kSmallFont);
  titleLabel->setTextColor(isFirst ? Qt::white : Qt::black);
  titleLabel->setBackgroundColor(white(0, isFirst ? 0.8 : 0));
  titleLabel->setFrame({{10, isFirst ? height() - 10 - one.titleSize.height() : 10}, one.titleSize});
  separatorLine->setFrame({0, 0, width(), 0.5});
  separatorLine->setHidden(isFirst);
}

void AdMultyHyperTextCellSubView::prepareForReuse() {
  web_pictures::show(imageView, {}, {});
  setHighlighted(false);
  cellSubviewTap = nullptr;
}
