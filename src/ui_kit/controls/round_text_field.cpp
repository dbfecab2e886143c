#include "ui_kit/controls/round_text_field.h"

#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "utilities/images.h"
#include "utilities/theme.h"

RoundTextField::RoundTextField(const QString& picture, const QString& placeholder) {
  const auto icon = std::make_shared<ImageView>(images::pngImageNamed(picture));
  icon->setFrame({13, (kHeight - 22) / 2, 22, 22});
  const auto left = std::make_shared<View>(QRectF(0, 0, 44, kHeight));
  left->addSubview(icon);
  left->setUserInteractionEnabled(false);
  setLeftView(left);
  setPlaceholder(placeholder);
  setFont(Font::system(16));
  setCornerRadius(kHeight / 2);
  setClipsToBounds(true);
  for (const auto event : {ControlEvent::kEditingDidBegin, ControlEvent::kEditingDidEnd}) {
    addAction(event, [this](Control&) { showTheme(); });
  }
  showTheme();
}

void RoundTextField::showTheme() {
  setBackgroundColor(isEditing() ? QColor(Qt::white) : palette::fieldBackground());
  setBorder(isEditing() ? 1 : 0, ThemeManager::themeButtonColor());
}
