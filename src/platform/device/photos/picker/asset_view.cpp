#include "platform/device/photos/picker/asset_view.h"

#include "platform/device/photos/picture_file.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"

AssetView::AssetView(const QRectF& frame) : ImageView(frame) {
  setContentMode(ContentMode::kAspectFill);
  setClipsToBounds(true);
  setBackgroundColor(palette::fieldBackground());
}

void AssetView::setAsset(const PhotoAsset& asset) {
  title_ = asset.title();
  isFilm_ = asset.mediaType == MediaType::kVideo;
  setImage({});
  request_ = Thumbnails::shared().request(
      asset, bounds().size() * Phone::shared().scale, Qt::KeepAspectRatioByExpanding,
      [this](const QImage& picture) { setImage(picture_file::onPaper(picture)); });
}

void AssetView::draw(QPainter& painter) {
  painter.save();
  ImageView::draw(painter);
  painter.restore();
  if (!isFilm_) return;
  painter.translate(bounds().center());
  painter.setPen(QPen(Qt::white, 1));
  painter.setBrush(white(0, 0.4));
  painter.drawEllipse(QPointF(), 13, 13);
  painter.setBrush(Qt::white);
  painter.drawPolygon(QPolygonF({{-3, -5}, {6, 0}, {-3, 5}}));
}
