#include "chat/media/pickers/assets/zt_title_view.h"

#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"

namespace {
constexpr QSizeF kLargest(220, 44);
}

ZT_TitleView::ZT_TitleView() : Label({QPointF(), kLargest}) {
  setFont(Font::boldSystem(16));
  setTextColor(white(0.2));
  setAlignment(TextAlignment::kCenter);
}

void ZT_TitleView::setTitleString(const QString& title) {
  if (title.isEmpty()) return;
  setText(title);
  const double length = std::min(sizeThatFits({10000, kLargest.height()}).width(), kLargest.width());
  setFrame({(Phone::shared().size.width() - length) / 2, frame().y(), length, kLargest.height()});
}
