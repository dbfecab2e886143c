#pragma once

#include "feed/rows/avatar_view.h"
#include "feed/text/circle_label.h"
#include "platform/views/lists/table_view_cell.h"

// A comment below the post on its own screen.
class CircleCommentCell : public TableViewCell {
 public:
  static inline const QString kIdentifier = "CircleDetailCommentCell";

  CircleCommentCell();

  void setDongTaiComment(const DongTaiComment& comment);
  // Time has passed.
  void refreshTime();
  void layoutSubviews() override;

 private:
  const DongTaiComment* comment_ = nullptr;
  std::shared_ptr<AvatarView> avatar_;
  std::shared_ptr<CircleLabel> authorLabel_, commentLabel_;
  std::shared_ptr<Label> timeLabel_;
};
