#pragma once

#include "platform/views/controls/button.h"

using RJUtilityButtons = std::vector<std::shared_ptr<Button>>;

// Adds a button to those of a row: white title or a picture, on a colour.
void rj_addUtilityButtonWithColor(RJUtilityButtons& buttons, const QColor& color, const QString& title);
void rj_addUtilityButtonWithColor(RJUtilityButtons& buttons, const QColor& color, const Image& icon);

// The strip of buttons beside a row's content, as high as the row.
class RJUtilityButtonView : public View {
 public:
  using Handler = std::function<void(int buttonIndex)>;
  RJUtilityButtonView(const RJUtilityButtons& buttons, const Handler& pressed);

  double utilityButtonWidth() const;
  double utilityButtonsWidth() const { return double(buttons_.size()) * utilityButtonWidth(); }

  void layoutSubviews() override;

 private:
  const RJUtilityButtons buttons_;
};
