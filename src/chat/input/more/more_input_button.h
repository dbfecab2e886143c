#pragma once

#include "platform/views/controls/button.h"

// A button of the more panel: a picture over its caption.
class MoreInputButton : public Button {
 public:
  explicit MoreInputButton(const QRectF& frame);

  QRectF imageRect(const QRectF& content) const override;
  QRectF titleRect(const QRectF& content) const override;
};
