#include "feed/detail/circle_detail_cell.h"

#include "api/accountx.h"
#include "feed/detail/circle_detail_model.h"
#include "store/account/mobile_privilege.h"
#include "store/feed/dong_tai.h"
#include "utilities/geometry.h"

CircleDetailCell::CircleDetailCell()
    : PostCell(kIdentifier),
      avatar_(std::make_shared<AvatarView>(false)),
      timeLabel_(std::make_shared<Label>()) {
  timeLabel_->setFont(Font::system(12));
  contentView()->addSubview(avatar_);
  contentView()->addSubview(timeLabel_);
  addDeleteLabel();
}

void CircleDetailCell::setDongTai(const DongTai& post) {
  showModel(CircleDetailModel::modelWithDongTai(post));
  showTime(post, *timeLabel_);
  avatar_->setPersonId(post.authorId());
  const auto account = Accountx::currentAccount();
  const MobilePrivilege* rights = account->mobilePriv();
  showDeleteLabel(post.authorId() == account->personId() || (rights && rights->deleteCircleNews()));
}

void CircleDetailCell::layoutSubviews() {
  PostCell::layoutSubviews();
  articleView()->setFrame({46, 8, width() - 12 - 46, articleHeight()});
  frame::setSize(*timeLabel_, timeLabel_->sizeThatFits({}));
  frame::setOrigin(*timeLabel_, {46, height() - 10 - timeLabel_->height()});
  frame::setOrigin(*deleteLabel(), {frame::maxX(*timeLabel_) + 10, height() - 10 - deleteLabel()->height()});
}
