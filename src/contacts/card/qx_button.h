#pragma once

#include "platform/views/controls/button.h"

// A button that is all title.
class QXButton : public Button {
 public:
  using Button::Button;

  QRectF titleRect(const QRectF& content) const override { return content; }
  QRectF imageRect(const QRectF&) const override { return {}; }
};
