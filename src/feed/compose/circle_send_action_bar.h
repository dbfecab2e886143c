#pragma once

#include "platform/views/bars/tool_bar.h"

class Button;

// Camera, album, emoticons and mentions, below a post that is being written.
class CircleSendActionBar : public ToolBar {
 public:
  static constexpr double kHeight = 34;

  explicit CircleSendActionBar(const QRectF& frame);

  // While the emoticons are shown their button offers the keyboard.
  void setIsAlbumImage(bool offersEmoticons);

  const std::shared_ptr<Button> photographButton, albumButton, expressionButton, atButton;
};
