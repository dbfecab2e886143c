#include "feed/detail/circle_comment_model.h"

#include "store/display/display_content_info.h"
#include "store/feed/dong_tai_comment.h"

std::shared_ptr<CircleCommentModel> CircleCommentModel::modelWithDongTaiComment(
    const DongTaiComment& comment) {
  return cached<CircleCommentModel>("CircleCommentModel", comment.sId(), &comment, 0,
                                    [&](CircleCommentModel& model) { model.setDongTaiComment(comment); });
}

void CircleCommentModel::setDongTaiComment(const DongTaiComment& comment) {
  size = {screenWidth(), 0};
  authorModel->size = commentModel->size = {screenWidth() - 46 - 12, 0};
  authorModel->style.lineBreak = LineBreak::kTruncateTail;
  // The line keeps its room without names: the time stands in it, too.
  if (!authorModel->setComment(comment, false)) authorModel->setText(" ");
  commentModel->setText({}, *comment.displayContentInfo());
}

double CircleCommentModel::estimatedHeight() {
  size.setHeight(std::max(authorModel->estimatedHeight() + 8 + commentModel->estimatedHeight() + 10, 50.0));
  return size.height();
}
