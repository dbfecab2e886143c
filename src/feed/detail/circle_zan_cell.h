#pragma once

#include "feed/detail/circle_zan_model.h"
#include "platform/views/lists/table_view_cell.h"

// A heart, and the pictures of those who like the post; each leads to its person's page.
class CircleZanCell : public TableViewCell {
 public:
  static inline const QString kIdentifier = "CircleDetailZanCell";

  CircleZanCell();

  void setCircleModel(const CircleZanModel& model);

 private:
  std::vector<std::shared_ptr<View>> zanImageViews_;
};
