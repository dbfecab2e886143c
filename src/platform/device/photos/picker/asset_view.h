#pragma once

#include "platform/device/photos/thumbnails.h"
#include "platform/views/tree/image_view.h"

// Filled with the thumbnail of an asset as soon as that is there; a film is marked as one.
class AssetView : public ImageView {
 public:
  explicit AssetView(const QRectF& frame);

  void setAsset(const PhotoAsset& asset);
  void draw(QPainter& painter) override;
  QString shownText() const override { return title_; }

 private:
  ThumbnailRequest request_;
  QString title_;
  bool isFilm_ = false;
};
