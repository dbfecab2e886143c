#pragma once

#include "platform/views/controls/button.h"

// A white title on a plain colour, and on another one while it is pressed or selected.
class BGColorButton : public Button {
 public:
  BGColorButton(const QColor& normalColor, const QColor& clickColor);

 protected:
  void stateDidChange() override;

 private:
  const QColor normalColor_, clickColor_;
};
