#include "chat/media/pickers/assets/zt_album_cell.h"

#include "chat/media/pickers/assets/picker_pieces.h"
#include "platform/device/photos/picker/asset_view.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"

ZT_AlbumCell::ZT_AlbumCell()
    : TableViewCell(CellStyle::kDefault, kIdentifier),
      imgView_(std::make_shared<AssetView>(QRectF(15, 5, 50, 50))),
      albumNameLabel_(std::make_shared<Label>(QRectF(77, 0, Phone::shared().size.width() - 92, kHeight))) {
  imgView_->setCornerRadius(3);
  albumNameLabel_->setFont(Font::system(16));
  albumNameLabel_->setTextColor(palette::text());
  albumNameLabel_->setLineBreak(LineBreak::kTruncateMiddle);
  contentView()->addSubview(imgView_);
  contentView()->addSubview(albumNameLabel_);
}

void ZT_AlbumCell::setModel(const ZT_AlbumModel& album, bool isShown) {
  albumNameLabel_->setText(album.name + QString("(%1)").arg(album.assets.size()));
  contentView()->setBackgroundColor(isShown ? rgb(240, 252, 255) : QColor(Qt::white));
  if (!album.assets.empty()) return imgView_->setAsset(album.assets.front());
  imgView_->setImage(asset_picker::imageNamed("picker_album_placeholder"));
}
