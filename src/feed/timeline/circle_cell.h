#pragma once

#include "feed/models/circle_model.h"
#include "feed/rows/avatar_view.h"
#include "feed/rows/post_cell.h"
#include "feed/rows/reply_view.h"

// A post in the timeline, with its likes and comments.
class CircleCell : public PostCell {
 public:
  static inline const QString kIdentifier = "CircleCell";

  CircleCell();

  void setDongTai(const DongTai& post);
  // Time has passed.
  void refreshTime();

  const std::shared_ptr<Button>& likeBtn() const { return likeBtn_; }
  const std::shared_ptr<Button>& commentBtn() const { return commentBtn_; }

  const CircleModel& model() const { return *circleModel_; }

  void layoutSubviews() override;

 private:
  void showSkin();

  std::shared_ptr<CircleModel> circleModel_;
  std::shared_ptr<AvatarView> avatar_;
  std::shared_ptr<Button> likeBtn_, commentBtn_;
  std::shared_ptr<ReplyView> replyView_;
  Observation skin_;
};
