#include "feed/timeline/circle_cell.h"

#include "api/accountx.h"
#include "platform/base/delegate.h"
#include "platform/views/controls/button.h"
#include "store/feed/dong_tai.h"
#include "utilities/geometry.h"
#include "utilities/theme.h"

namespace {

constexpr double kIconSide = 15, kTitleInset = 4;

// Its picture is lower than a finger.
class SmallButton : public Button {
 public:
  SmallButton(const QString& picture, double rightInset)
      : Button(QRectF(0, 0, kIconSide + kTitleInset + 2 * rightInset, kIconSide)) {
    setContentInsets({0, 0, rightInset, 0});
    setImage(themeImage(picture));
  }
  bool pointInside(const QPointF& point) const override {
    return bounds().adjusted(0, -8, 0, 5).contains(point);
  }
};

}  // namespace

CircleCell::CircleCell()
    : PostCell(kIdentifier),
      avatar_(std::make_shared<AvatarView>(true)),
      likeBtn_(std::make_shared<SmallButton>("blue122/colleague_icon_1", 10)),
      commentBtn_(std::make_shared<SmallButton>("blue122/colleague_icon_2", 4)),
      replyView_(std::make_shared<ReplyView>()) {
  contentView()->addSubview(avatar_);
  addDeleteLabel();
  contentView()->addSubview(likeBtn_);
  contentView()->addSubview(commentBtn_);
  contentView()->addSubview(replyView_);
  wireLikeButton(*likeBtn_);
  commentBtn_->addAction(ControlEvent::kTouchUpInside,
                         [this](Control&) { ask(delegate, &CircleCellDelegate::didPressComment, *this); });
  showSkin();
  skin_ = observe(kChangeBackgroundSuiteNotification, [this](const Notification&) { showSkin(); });
}

void CircleCell::showSkin() { commentBtn_->setImage(themeImage("colleague_icon_2a"), Control::kHighlighted); }

void CircleCell::setDongTai(const DongTai& post) {
  circleModel_ = CircleModel::modelWithDongTai(post);
  showModel(circleModel_);
  showTime(post, *articleView()->timeLabel());
  avatar_->setPersonId(post.authorId());
  showDeleteLabel(post.authorId() == Accountx::currentAccount()->personId());
  const bool isConfirmed = post.state() == feed::kConfirmed;
  likeBtn_->setEnabled(isConfirmed);
  likeBtn_->setSelected(isConfirmed && post.isMyLike());
  commentBtn_->setEnabled(isConfirmed);
  replyView_->setReplyModels(circleModel_->replyModels);
}

void CircleCell::refreshTime() {
  if (!dongTai() || dongTai()->isGone()) return;
  showTime(*dongTai(), *articleView()->timeLabel());
  articleView()->setNeedsLayout();
}

void CircleCell::layoutSubviews() {
  PostCell::layoutSubviews();
  if (!circleModel_) return;
  const QRectF body(46, 8, width() - 12 - 46, articleHeight());
  articleView()->setFrame(body);
  frame::setOrigin(*commentBtn_, {body.right() + 3 - commentBtn_->width(), body.bottom()});
  frame::setOrigin(*likeBtn_, {frame::minX(*commentBtn_) - likeBtn_->width(), body.bottom()});
  deleteLabel()->setCenter({body.left() + deleteLabel()->width() / 2, likeBtn_->center().y()});
  replyView_->setFrame({{body.left(), frame::maxY(*likeBtn_) + 5}, circleModel_->replySize});
}
