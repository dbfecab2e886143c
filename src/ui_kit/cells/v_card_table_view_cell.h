#pragma once

#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "ui_kit/cells/right_angle_group_cell.h"
#include "utilities/geometry.h"

// A field of a scanned card that is nobody's in the directory.
class VCardTableViewCell : public RightAngleGroupCell {
 public:
  static constexpr double kValueWidth = 200;

  explicit VCardTableViewCell(const QString& reuseIdentifier = {})
      : RightAngleGroupCell(CellStyle::kValue1, reuseIdentifier) {
    textLabel()->setFont(Font::system(15));
    textLabel()->setTextColor(white(0.5));
    detailTextLabel()->setFont(Font::system(15));
    detailTextLabel()->setTextColor(Qt::black);
    detailTextLabel()->setNumberOfLines(0);
  }

  void layoutSubviews() override {
    RightAngleGroupCell::layoutSubviews();
    detailTextLabel()->setFrame({contentView()->width() - 15 - kValueWidth, 0, kValueWidth, height()});
  }
};
