#pragma once

#include "feed/rows/post_cell.h"

// A post on its author's page, with its date on the left.
class PersonCircleCell : public PostCell {
 public:
  static inline const QString kIdentifier = "PersonCircleCell";

  PersonCircleCell();

  void setDongTai(const DongTai& post);
  void layoutSubviews() override;

 private:
  std::shared_ptr<Label> addLabel(const Font& font);

  std::shared_ptr<Label> dayLabel_, monthLabel_, yearLabel_;
};
