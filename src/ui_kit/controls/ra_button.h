#pragma once

#include "platform/views/controls/button.h"

// A choice of an action sheet: white, grey while pressed.
class RAButton : public Button {
 public:
  using Button::Button;
  void layoutSubviews() override;
};
