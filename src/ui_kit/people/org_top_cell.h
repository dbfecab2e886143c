#pragma once

#include "platform/views/text/label.h"
#include "platform/views/tree/image_view.h"
#include "ui_kit/cells/custom_cell.h"
#include "utilities/geometry.h"

// A row above the organisation's tree: its picture and text stand in line with the tree's top row.
class ORGTopCell : public CustomCell {
 public:
  using CustomCell::CustomCell;

  void layoutSubviews() override {
    CustomCell::layoutSubviews();
    frame::setX(*imageView(), 12);
    frame::setX(*textLabel(), frame::maxX(*imageView()) + 9);
  }
};
