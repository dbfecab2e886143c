#include "feed/compose/images_display_view.h"

#include "platform/views/touches/tap_gesture_recognizer.h"
#include "utilities/geometry.h"
#include "utilities/theme.h"

namespace {
constexpr int kLineTotalNum = 4;
constexpr double kBorder = 10, kGap = 6;
}  // namespace

ImagesDisplayView::ImagesDisplayView(double width)
    : View({0, 0, width, 0}),
      addTile_(std::make_shared<ImageView>(themeImage("blue122/colleague_no_img.png"))) {
  addSubview(addTile_);
  arrange();
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([this](GestureRecognizer& recognizer) {
    const auto tiles = pressPlaces();
    for (size_t i = 0; i < tiles.size(); ++i) {
      if (tiles[i].contains(recognizer.location()) && clickImage) return clickImage(int(i));
    }
  });
  addGestureRecognizer(tap);
}

std::vector<QRectF> ImagesDisplayView::pressPlaces() const {
  std::vector<QRectF> tiles;
  for (int i = 0; i < std::min(count() + 1, kMaxTotalNum); ++i) tiles.push_back(tileFrame(i));
  return tiles;
}

QRectF ImagesDisplayView::tileFrame(int index) const {
  const double side = std::floor((width() - 2 * kBorder - (kLineTotalNum - 1) * kGap) / kLineTotalNum);
  const int row = index / kLineTotalNum;
  return {kBorder + index % kLineTotalNum * (side + kGap), kGap + row * (side + kGap), side, side};
}

void ImagesDisplayView::addImage(const Image& image) {
  if (getSurplusNum() == 0) return;
  const auto tile = std::make_shared<ImageView>(image);
  tile->setContentMode(ContentMode::kAspectFill);
  tile->setClipsToBounds(true);
  addSubview(tile);
  tiles_.push_back(tile);
  arrange();
}

void ImagesDisplayView::deleteImage(int index) {
  if (index < 0 || index >= count()) return;
  tiles_[size_t(index)]->removeFromSuperview();
  tiles_.erase(tiles_.begin() + index);
  arrange();
}

void ImagesDisplayView::arrange() {
  for (int i = 0; i < count(); ++i) tiles_[size_t(i)]->setFrame(tileFrame(i));
  addTile_->setHidden(getSurplusNum() == 0);
  addTile_->setFrame(tileFrame(count()));
  frame::setHeight(*this, tileFrame(std::min(count(), kMaxTotalNum - 1)).bottom() + kGap);
}
