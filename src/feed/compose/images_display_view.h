#pragma once

#include "platform/views/tree/image_view.h"

// The pictures of a post that is being written, four in a row, and behind them a tile to add more while there
// is room. It is as high as its rows.
class ImagesDisplayView : public View {
 public:
  static constexpr int kMaxTotalNum = 9;

  explicit ImagesDisplayView(double width);

  void addImage(const Image& image);
  void deleteImage(int index);
  int count() const { return int(tiles_.size()); }
  int getSurplusNum() const { return kMaxTotalNum - count(); }
  // With count() that of the tile that adds.
  QRectF tileFrame(int index) const;

  std::function<void(int index)> clickImage;  // count() for the tile that adds
  std::vector<QRectF> pressPlaces() const override;

 private:
  void arrange();

  std::vector<std::shared_ptr<ImageView>> tiles_;
  std::shared_ptr<ImageView> addTile_;
};
