#pragma once

#include "platform/views/controls/button.h"

// The one thing to do on a screen: a round button in the colour of the skin.
class RoundButton : public Button {
 public:
  static constexpr double kHeight = 48;

  explicit RoundButton(const QString& title);

  void showTheme();
};
