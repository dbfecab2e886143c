#pragma once

#include "chat/media/pickers/assets/zt_asset_picker_manager.h"
#include "platform/device/lifetime.h"
#include "platform/views/lists/grid_view.h"

class AssetView;
class Control;
class ImageView;
class Label;

// A thumbnail of the asset picker with the badge that picks it and shows its number; a film has a strip with
// its length.
class ZT_AssetCell : public GridCell {
 public:
  static inline const QString kIdentifier = "ZT_AssetCell";
  explicit ZT_AssetCell(double side);

  // The picker decides, and gives the cell its model anew.
  std::function<void(const ZT_AssetModel&)> didSelectPhotoBlock;

  const ZT_AssetModel& model() const { return model_; }
  void setModel(const ZT_AssetModel& model);
  const std::shared_ptr<AssetView>& imageView() const { return imageView_; }
  const std::shared_ptr<Control>& selectPhotoButton() const { return selectPhotoButton_; }

 private:
  void showAsset();
  void selectPhotoButtonClick();

  const std::shared_ptr<AssetView> imageView_;
  const std::shared_ptr<Control> selectPhotoButton_;
  const std::shared_ptr<ImageView> selectImageView_;
  const std::shared_ptr<Label> numberLabel_, timeLength_;
  const std::shared_ptr<View> bottomView_;
  ZT_AssetModel model_;
  QString pressed_;  // the asset below the finger when it went down: the library may change meanwhile
  Lifetime measuring_;
};
