#include "feed/detail/circle_detail_cell.h"

#include "api/accountx.h"
#include "feed/detail/circle_detail_model.h"
#include "platform/views/controls/button.h"
#include "store/account/mobile_privilege.h"
#include "store/feed/dong_tai.h"
#include "utilities/geometry.h"
#include "utilities/theme.h"

namespace {
constexpr double kLikeGap = 4;
}

CircleDetailCell::CircleDetailCell()
    : PostCell(kIdentifier),
      avatar_(std::make_shared<AvatarView>(false)),
      timeLabel_(std::make_shared<Label>()),
      likeBtn_(std::make_shared<Button>()) {
  timeLabel_->setFont(Font::system(12));
  contentView()->addSubview(avatar_);
  contentView()->addSubview(timeLabel_);
  addDeleteLabel();
  likeBtn_->setImage(themeImage("blue122/colleague_icon_1"));
  likeBtn_->setFont(Font::system(10));
  likeBtn_->setTitleColor(Qt::black);
  likeBtn_->setTitleInsets({kLikeGap, 0, 0, 0});
  wireLikeButton(*likeBtn_);
}

void CircleDetailCell::setDongTai(const DongTai& post) {
  showModel(CircleDetailModel::modelWithDongTai(post));
  showTime(post, *timeLabel_);
  avatar_->setPersonId(post.authorId());
  const auto account = Accountx::currentAccount();
  const MobilePrivilege* rights = account->mobilePriv();
  showDeleteLabel(post.authorId() == account->personId() || (rights && rights->deleteCircleNews()));
  const bool isConfirmed = post.state() == feed::kConfirmed;
  const QString likes = post.likeCountStr();
  likeBtn_->setEnabled(isConfirmed && post.authorId() != account->personId());
  if (!isConfirmed) return;
  likeBtn_->setTitle(likes == "0" ? "" : likes);
  likeBtn_->setSelected(post.isMyLike());
}

void CircleDetailCell::refreshTime() {
  if (!dongTai() || dongTai()->isGone()) return;
  showTime(*dongTai(), *timeLabel_);
  setNeedsLayout();
}

void CircleDetailCell::layoutSubviews() {
  PostCell::layoutSubviews();
  articleView()->setFrame({46, 8, width() - 12 - 46, articleHeight()});
  frame::setSize(*timeLabel_, timeLabel_->sizeThatFits({}));
  frame::setOrigin(*timeLabel_, {46, height() - 10 - timeLabel_->height()});
  frame::setOrigin(*deleteLabel(), {frame::maxX(*timeLabel_) + 10, height() - 10 - deleteLabel()->height()});
  const QSizeF like = likeBtn_->sizeThatFits({}) + QSizeF(kLikeGap, 0);
  likeBtn_->setFrame({{frame::maxX(*articleView()) - like.width(), frame::minY(*timeLabel_)}, like});
}
