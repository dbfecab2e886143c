#include "chat/media/pickers/assets/zt_bar_button.h"

#include "chat/media/pickers/assets/picker_pieces.h"

ZT_BarButton::ZT_BarButton(const ZT_BarButtonConfiguration& configuration, const QSizeF& size)
    : Button(QRectF(QPointF(), size)) {
  const auto color = [this](const QColor& color, State state) {
    if (color.isValid()) setTitleColor(color, state);
  };
  const auto image = [this](const QString& name, State state) {
    if (!name.isEmpty()) setImage(asset_picker::imageNamed(name), state);
  };
  switch (configuration.type) {
    case ZT_BarButtonConfiguration::kTitle:
      setTitle(configuration.titleString);
      setFont(configuration.titleFont);
      color(configuration.normalColor, kNormal);
      color(configuration.selectedColor, kSelected);
      color(configuration.highlightedColor, kHighlighted);
      color(configuration.disabledColor, kDisabled);
      break;
    case ZT_BarButtonConfiguration::kStateImages:
      image(configuration.selectedImageName, kSelected);
      image(configuration.highlightedImageName, kHighlighted);
      [[fallthrough]];
    case ZT_BarButtonConfiguration::kImage:
      image(configuration.normalImageName, kNormal);
  }
}

bool ZT_BarButton::pointInside(const QPointF& point) const {
  return bounds().adjusted(-10, -10, 10, 10).contains(point);
}
