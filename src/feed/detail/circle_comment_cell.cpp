#include "feed/detail/circle_comment_cell.h"

#include "feed/detail/circle_comment_model.h"
#include "feed/rows/post_cell.h"
#include "store/feed/dong_tai_comment.h"
#include "utilities/geometry.h"

CircleCommentCell::CircleCommentCell()
    : TableViewCell(CellStyle::kDefault, kIdentifier),
      avatar_(std::make_shared<AvatarView>(false)),
      authorLabel_(std::make_shared<CircleLabel>()),
      commentLabel_(std::make_shared<CircleLabel>()),
      timeLabel_(std::make_shared<Label>()) {
  setSeparatorInset(0);
  const auto selected = std::make_shared<View>();
  selected->setBackgroundColor(CircleLabel::pressedColor());
  setSelectedBackgroundView(selected);
  commentLabel_->showCopyMenuAtLongPress();
  timeLabel_->setFont(Font::system(12));
  contentView()->addSubview(avatar_);
  contentView()->addSubview(authorLabel_);
  contentView()->addSubview(commentLabel_);
  contentView()->addSubview(timeLabel_);
}

void CircleCommentCell::setDongTaiComment(const DongTaiComment& comment) {
  const auto model = CircleCommentModel::modelWithDongTaiComment(comment);
  avatar_->setPersonId(comment.authorId());
  authorLabel_->setupWithLabelModel(model->authorModel);
  commentLabel_->setupWithLabelModel(model->commentModel);
  comment_ = &comment;
  refreshTime();
}

void CircleCommentCell::refreshTime() {
  if (!comment_ || comment_->isGone()) return;
  PostCell::showTime(*comment_, *timeLabel_);
  setNeedsLayout();
}

void CircleCommentCell::layoutSubviews() {
  TableViewCell::layoutSubviews();
  frame::setSize(*timeLabel_, timeLabel_->sizeThatFits({}));
  frame::setOrigin(*timeLabel_, {width() - 10 - timeLabel_->width(), 8});
  authorLabel_->setFrame({46, 8, frame::minX(*timeLabel_) - 10 - 46, authorLabel_->height()});
  frame::setOrigin(*commentLabel_, authorLabel_->frame().bottomLeft());
}
