#pragma once

#include "feed/rows/avatar_view.h"
#include "feed/rows/post_cell.h"

// An advertisement among the posts of the timeline.
class CircleAdCell : public PostCell {
 public:
  static inline const QString kIdentifier = "AdMsgCellIdentifier";

  CircleAdCell();

  void setDongTaiAdMsg(const DongTaiAdMsg& ad);
  void layoutSubviews() override;

 private:
  std::shared_ptr<ImageView> avatar_;
};
