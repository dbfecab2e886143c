#include "chat/media/pickers/multi/kpipc_grid_item_view.h"

#include "platform/views/tree/color.h"
#include "utilities/theme.h"

KPIPCGridItemView::KPIPCGridItemView(const QRectF& frame, bool previews)
    : AssetView(frame),
      checkmarkImageView_(
          std::make_shared<ImageView>(QRectF(width() - 30, previews ? 0 : height() - 30, 30, 30))) {
  if (!previews) {
    selectionView_ = std::make_shared<View>(bounds());
    selectionView_->setBackgroundColor(white(1, 0.5));
    addSubview(selectionView_);
  }
  checkmarkImageView_->setContentMode(ContentMode::kCenter);
  if (previews) checkmarkImageView_->setImage(themeImage("blue122/choose_3"));
  checkmarkImageView_->setHighlightedImage(themeImage("choose_2"));
  addSubview(checkmarkImageView_);
}

void KPIPCGridItemView::setItem(const KPIPCGridItem::Ptr& item) {
  if (item && item->asset != shown_) setAsset(shown_ = item->asset);
  item_ = item;
  setHidden(!item);
  showSelection();
}

void KPIPCGridItemView::showSelection() {
  const bool isSelected = item_ && item_->selected;
  checkmarkImageView_->setHighlighted(isSelected);
  if (selectionView_) selectionView_->setHidden(!isSelected);
}
