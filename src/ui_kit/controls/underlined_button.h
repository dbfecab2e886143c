#pragma once

#include "platform/views/controls/button.h"

// A blue word to press, like a link.
class UnderlinedButton : public Button {
 public:
  using Button::Button;
  static std::shared_ptr<UnderlinedButton> buttonWithTitle(const QString& title,
                                                           std::vector<std::shared_ptr<Button>>& array,
                                                           Action link);
};
