#pragma once

#include "platform/views/bars/tool_bar.h"

class Button;

// Comment, forward and like, at the lower edge of a post's screen.
class CircleDetailActionBar : public ToolBar {
 public:
  static constexpr double kHeight = 44;

  explicit CircleDetailActionBar(const QRectF& frame);

  const std::shared_ptr<Button> commentButton, forwardButton, zanButton;
};
