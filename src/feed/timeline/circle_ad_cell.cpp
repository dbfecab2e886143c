#include "feed/timeline/circle_ad_cell.h"

#include "directory/person.h"
#include "feed/models/circle_model.h"
#include "store/feed/dong_tai_ad_msg.h"
#include "transfer/web_cache/web_pictures.h"
#include "ui_kit/cells/cell_look.h"
#include "utilities/images.h"

CircleAdCell::CircleAdCell()
    : PostCell(kIdentifier), avatar_(std::make_shared<ImageView>(AvatarView::kFrame)) {
  cells::roundFace(*avatar_, avatar_->width());
  contentView()->addSubview(avatar_);
  const auto tuiguangIco = std::make_shared<ImageView>(QRectF(280, 0, 40, 40));
  tuiguangIco->setImage(images::pngImageNamed("blue122/Extension"));
  contentView()->addSubview(tuiguangIco);
}

void CircleAdCell::setDongTaiAdMsg(const DongTaiAdMsg& ad) {
  showModel(CircleModel::modelWithDongTaiAdMsg(ad));
  web_pictures::show(avatar_, ad.avatarUrl().trimmed(), images::pngImageNamed(Person::defaultAvatarName()));
}

void CircleAdCell::layoutSubviews() {
  PostCell::layoutSubviews();
  articleView()->setFrame({46, 8, width() - 12 - 46, articleHeight()});
}
