#pragma once

#include "platform/views/controls/button.h"

// What is left out stays as the button has it.
struct ZT_BarButtonConfiguration {
  enum Type { kImage = 0, kStateImages = 1, kTitle = 2 };
  Type type = kImage;
  QString normalImageName, selectedImageName, highlightedImageName;
  QString titleString;
  Font titleFont;
  QColor normalColor, selectedColor, disabledColor, highlightedColor;
};

// A button for the asset picker's navigation bar, made from a short description.
class ZT_BarButton : public Button {
 public:
  ZT_BarButton(const ZT_BarButtonConfiguration& configuration, const QSizeF& size);
  // However small it looks, it can be hit.
  bool pointInside(const QPointF& point) const override;
};
