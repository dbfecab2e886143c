#pragma once

#include "ui_kit/cells/right_angle_group_cell.h"

// A short grey caption, and beside it a text on as many lines as it needs.
class PublicGroupInfoCell : public RightAngleGroupCell {
 public:
  PublicGroupInfoCell(const QString& caption, const QString& text);

  static double heightForText(const QString& text);

  void layoutSubviews() override;
};
