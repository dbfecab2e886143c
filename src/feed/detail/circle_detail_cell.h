#pragma once

#include "feed/rows/avatar_view.h"
#include "feed/rows/post_cell.h"

// The post at the top of its own screen, with its time below it. Likes are given in the screen's bar.
class CircleDetailCell : public PostCell {
 public:
  static inline const QString kIdentifier = "CircleDetailCell";

  CircleDetailCell();

  void setDongTai(const DongTai& post);
  // Time has passed.
  void refreshTime();
  // How many like the post, and whether the user does. The bar of the screen has one that shows, so this one
  // lies in no view.
  const std::shared_ptr<Button>& likeBtn() const { return likeBtn_; }
  void layoutSubviews() override;

 private:
  std::shared_ptr<AvatarView> avatar_;
  std::shared_ptr<Label> timeLabel_;
  std::shared_ptr<Button> likeBtn_;
};
