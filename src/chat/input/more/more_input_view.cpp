#include "chat/input/more/more_input_view.h"

#include "chat/input/more/more_input_button.h"
#include "platform/base/localized.h"
#include "platform/views/tree/color.h"
#include "utilities/theme.h"

#include <QPainter>

namespace {
constexpr int kColumns = 4;
}  // namespace

MoreInputView::MoreInputView(const QRectF& frame)
    : View(QRectF(frame.x(), frame.y(), frame.width(), kHeight)),
      photoButton(addButton(0, "照片")),
      takePhotoButton(addButton(1, "拍照")),
      fileButton(addButton(2, "文件")),
      tuyaButton(addButton(3, "涂鸦")) {
  setClipsToBounds(true);
  setBackgroundColor(rgb(226, 226, 226));
}

std::shared_ptr<MoreInputButton> MoreInputView::addButton(int column, const char* caption) {
  const double wide = width() / kColumns;
  const auto button = std::make_shared<MoreInputButton>(QRectF(column * wide, 0, wide, kHeight));
  const QString picture = "dialog_btn_m_" + QString::number(column + 1);
  button->setImage(themeImage("blue122/" + picture));
  button->setImage(themeImage(picture + 'a'), Control::kHighlighted);
  button->setTitle(localized(caption));
  addSubview(button);
  return button;
}

void MoreInputView::draw(QPainter& painter) {
  for (int line = 1; line < kColumns; ++line) {
    const int x = line * int(width()) / kColumns;
    painter.fillRect(QRectF(x, 0, 0.5, kHeight), rgb(188, 188, 188));
  }
}
