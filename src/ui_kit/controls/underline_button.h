#pragma once

#include "platform/views/controls/button.h"

// A title with a line below it, cut where it is wider than its room.
class UnderlineButton : public Button {
 public:
  using Button::Button;

  using Button::setTitle;
  void setTitle(const QString& title, const Font& font, double maxWidth);
  void setShowUnderLine(bool shows);

  void draw(QPainter& painter) override;

 private:
  bool showUnderLine_ = false;
};
