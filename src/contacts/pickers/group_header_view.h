#pragma once

#include "platform/views/controls/button.h"

// The header of a group in the picker, or of all groups of a kind: a picture and a title that are tapped to
// fold it, and perhaps a mark.
class GroupHeaderView : public Control {
 public:
  static constexpr double kHeight = 50;

  GroupHeaderView(const QString& imageName, const QString& title);

  // Gives it the mark.
  void setRightButton(bool isSelectAble, bool isSelect, Action pressed);

  void layoutSubviews() override;

 private:
  std::shared_ptr<Label> titleLabel_;
  std::shared_ptr<ImageView> imageView_;
  std::shared_ptr<Button> rightButton_;
};
