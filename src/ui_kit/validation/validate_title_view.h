#pragma once

#include "ui_kit/people/section_header_view.h"

// The header above a request: its kind on the left, its time on the right.
class ValidateTitleView : public SectionHeaderView {
 public:
  static constexpr double kHeight = 25;

  ValidateTitleView();

  // Of a friend request, by whether it is the user's own.
  void setLeftTextWithIsSelf(bool isSelf);
  void setLeftText(const QString& text);
  void setRightTextWithUpdateTime(double since2001);

  const std::shared_ptr<Label>& leftLabel() const { return label(); }
  const std::shared_ptr<Label>& rightLabel() const { return rightLabel_; }

 private:
  std::shared_ptr<Label> rightLabel_;
};
