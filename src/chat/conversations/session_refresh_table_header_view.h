#pragma once

#include "platform/views/tree/view.h"

// Lies above the first conversation and shows a logo to whoever pulls the list down. It starts nothing.
class SessionRefreshTableHeaderView : public View {
 public:
  explicit SessionRefreshTableHeaderView(const QRectF& frame);
};
