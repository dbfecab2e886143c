#pragma once

#include "platform/views/tree/view.h"

// The bar below the broadcasts, with the button that begins a new one.
class PartnerAddToolbar : public View {
 public:
  static constexpr double kHeight = 44;

  PartnerAddToolbar(const QRectF& frame, std::function<void()> broadCastCreate);
};
