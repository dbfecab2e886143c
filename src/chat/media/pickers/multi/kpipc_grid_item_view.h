#pragma once

#include "chat/media/pickers/multi/kpipc_grid_item.h"
#include "platform/device/photos/picker/asset_view.h"

// A thumbnail with its check mark. Where a tap previews, the mark is always there, at the top; else it shows
// at the bottom, over a veil, once the photo is chosen.
class KPIPCGridItemView : public AssetView {
 public:
  KPIPCGridItemView(const QRectF& frame, bool previews);

  const KPIPCGridItem::Ptr& item() const { return item_; }
  void setItem(const KPIPCGridItem::Ptr& item);  // hidden without one
  void showSelection();
  QRectF checkmarkFrame() const { return checkmarkImageView_->frame(); }

 private:
  const std::shared_ptr<ImageView> checkmarkImageView_;
  std::shared_ptr<View> selectionView_;
  KPIPCGridItem::Ptr item_;
  PhotoAsset shown_;
};
