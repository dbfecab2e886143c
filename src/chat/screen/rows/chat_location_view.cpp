#include "chat/screen/rows/chat_location_view.h"

#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "store/conversations/map_info.h"
#include "utilities/images.h"

#include <cmath>

ChatLocationView::ChatLocationView() : remarkLabel_(std::make_shared<Label>()) {
  setUserInteractionEnabled(true);
  remarkLabel_->setBackgroundColor(white(0, 0.8));
  remarkLabel_->setTextColor(Qt::white);
  remarkLabel_->setAlignment(TextAlignment::kCenter);
  remarkLabel_->setFont(Font::system(13));
  addSubview(remarkLabel_);
}

void ChatLocationView::setMapInfo(MapInfo* mapInfo, const QImage& mapShot) {
  setImage(mapShot.isNull() ? images::pngImageNamed("blue122/Map_no") : Image(mapShot));
  mapInfo_ = mapInfo;
  const QString place = mapInfo ? mapInfo->location() : QString();
  remarkLabel_->setText(place);
  remarkLabel_->setHidden(place.isEmpty());
}

void ChatLocationView::layoutSubviews() {
  ImageView::layoutSubviews();
  const double band = std::ceil(Font::system(15).lineHeight()) + 6;
  remarkLabel_->setFrame({0, height() - band, width(), band});
}
