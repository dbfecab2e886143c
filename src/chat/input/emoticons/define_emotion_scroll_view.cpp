#include "chat/input/emoticons/define_emotion_scroll_view.h"

#include "platform/views/controls/button.h"
#include "platform/views/tree/image_view.h"
#include "utilities/images.h"

DefineEmotionScrollView::DefineEmotionScrollView(double width)
    : ScrollView(QRectF(0, 0, width, 2 * kRowHeight)),
      pages_(std::make_shared<View>()),
      folderButton_(std::make_shared<Button>(rectOfSlot(0))) {
  setPagingEnabled(true);
  setShowsHorizontalIndicator(false);
  pages_->addSubview(folderButton_);
  addSubview(pages_);
}

QRectF DefineEmotionScrollView::rectOfSlot(int slot) const {
  constexpr double kSide = 50, kTop = 10;
  const int page = slot / perPage(), row = slot % perPage() / columns(), column = slot % columns();
  return {width() * page + pitch() * column + (pitch() - kSide) / 2, kTop + kRowHeight * row, kSide, kSide};
}

void DefineEmotionScrollView::setImagePathArray(const QList<custom_emoticons::Item>& items) {
  keepSlots(1, 0);
  imagePathArray_ = items;
  pages_->setFrame({0, 0, width() * getPage(), height()});
  setContentSize(pages_->bounds().size());
}

void DefineEmotionScrollView::loadPagesAround(int page) {
  keepSlots(std::max(1, (page - 2) * perPage()),
            std::min(int(imagePathArray_.size()), (page + 1) * perPage() - 1));
}

void DefineEmotionScrollView::keepSlots(int first, int last) {
  std::erase_if(visibleViews_, [&](const auto& placed) {
    if (placed.first >= first && placed.first <= last) return false;
    placed.second->removeFromSuperview();
    placed.second->setImage({});
    reuseableViews_.push_back(placed.second);
    return true;
  });
  for (int slot = first; slot <= last; ++slot) {
    if (visibleViews_.contains(slot)) continue;
    if (reuseableViews_.empty()) reuseableViews_.push_back(std::make_shared<ImageView>());
    const auto cell = visibleViews_[slot] = reuseableViews_.back();
    reuseableViews_.pop_back();
    cell->setContentMode(ContentMode::kAspectFit);
    cell->setImage(images::cacheImageAndWaitWithIdentifier(imagePathArray_[slot - 1].thumbPath, {}));
    cell->setFrame(rectOfSlot(slot));
    pages_->addSubview(cell);
  }
}
