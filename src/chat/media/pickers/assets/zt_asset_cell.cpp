#include "chat/media/pickers/assets/zt_asset_cell.h"

#include "chat/media/pickers/assets/picker_pieces.h"
#include "platform/device/photos/picker/asset_view.h"
#include "platform/views/controls/control.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "utilities/geometry.h"
#include "utilities/views.h"

namespace {
constexpr double kButton = 36, kBadge = 24, kStrip = 18;
}

ZT_AssetCell::ZT_AssetCell(double side)
    : GridCell(kIdentifier),
      imageView_(std::make_shared<AssetView>(QRectF(0, 0, side, side))),
      selectPhotoButton_(std::make_shared<Control>(QRectF(side - kButton, 0, kButton, kButton))),
      selectImageView_(std::make_shared<ImageView>(QRectF(kButton - kBadge - 3, 3, kBadge, kBadge))),
      numberLabel_(std::make_shared<Label>(selectImageView_->bounds())),
      timeLength_(std::make_shared<Label>(QRectF(24, 0, side - 28, kStrip))),
      bottomView_(std::make_shared<View>(QRectF(0, side - kStrip, side, kStrip))) {
  selectImageView_->setImage(asset_picker::imageNamed("picker_unselected"));
  selectImageView_->setHighlightedImage(asset_picker::imageNamed("picker_selected"));
  numberLabel_->setFont(Font::boldSystem(13));
  numberLabel_->setTextColor(Qt::white);
  numberLabel_->setAlignment(TextAlignment::kCenter);
  selectImageView_->addSubview(numberLabel_);
  selectPhotoButton_->addSubview(selectImageView_);
  selectPhotoButton_->addAction(ControlEvent::kTouchDown, [this](Control&) { pressed_ = model_.asset.path; });
  selectPhotoButton_->addAction(ControlEvent::kTouchUpInside, [this](Control& button) {
    if (button.superview()) selectPhotoButtonClick();
  });

  const auto videoIcon = std::make_shared<ImageView>(asset_picker::imageNamed("picker_video"));
  frame::setX(*videoIcon, 4);
  timeLength_->setFont(Font::boldSystem(11));
  timeLength_->setTextColor(Qt::white);
  timeLength_->setAlignment(TextAlignment::kRight);
  bottomView_->setBackgroundColor(white(0, 0.5));
  bottomView_->setUserInteractionEnabled(false);
  bottomView_->addSubview(videoIcon);
  bottomView_->addSubview(timeLength_);

  addSubview(imageView_);
  addSubview(bottomView_);
  addSubview(selectPhotoButton_);
}

void ZT_AssetCell::setModel(const ZT_AssetModel& model) {
  if (std::exchange(model_, model).asset != model.asset) showAsset();
  selectPhotoButton_->setHidden(!model.selectable);
  selectPhotoButton_->setSelected(model.isPicked());
  selectImageView_->setHighlighted(model.isPicked());
  numberLabel_->setText(model.isPicked() ? QString::number(model.number) : QString());
}

void ZT_AssetCell::showAsset() {
  imageView_->setAsset(model_.asset);
  bottomView_->setHidden(model_.asset.mediaType != MediaType::kVideo);
  measuring_.renew();
  if (bottomView_->isHidden()) return;
  timeLength_->setText({});
  asset_picker::measure(model_.asset, measuring_.onMain([this](double seconds) {
    timeLength_->setText(asset_picker::getNewTimeFromSecond(seconds));
  }));
}

void ZT_AssetCell::selectPhotoButtonClick() {
  if (pressed_ != model_.asset.path || !didSelectPhotoBlock) return;
  didSelectPhotoBlock(ZT_AssetModel(model_));
  if (model_.isPicked()) views::showScaleAnimation(selectImageView_, 0);
}
