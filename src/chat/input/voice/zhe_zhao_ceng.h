#pragma once

#include "platform/views/controls/control.h"

// Lies over the whole screen and swallows its touches. It dims what is between the two bars.
class ZheZhaoCeng : public Control {
 public:
  ZheZhaoCeng();

  void draw(QPainter& painter) override;
};
