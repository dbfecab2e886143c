#pragma once

#include "feed/rows/avatar_view.h"
#include "feed/rows/post_cell.h"

// The post at the top of its own screen, with its time below it. Likes are given in the screen's bar.
class CircleDetailCell : public PostCell {
 public:
  static inline const QString kIdentifier = "CircleDetailCell";

  CircleDetailCell();

  void setDongTai(const DongTai& post);
  void layoutSubviews() override;

 private:
  std::shared_ptr<AvatarView> avatar_;
  std::shared_ptr<Label> timeLabel_;
};
