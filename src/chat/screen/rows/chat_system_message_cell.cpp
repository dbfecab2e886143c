#include "chat/screen/rows/chat_system_message_cell.h"

#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"

namespace {

Font font() { return Font::system(14); }

QSizeF sizeOf(const QString& text) {
  const double width = Phone::shared().applicationFrame().width() - 40;
  return TextLayout::measure(text, font(), {width, TextLayout::kUnlimited}, LineBreak::kCharacterWrap);
}

}  // namespace

double ChatSystemMessageCell::heightForText(const QString& text) {
  return std::max(46.0, sizeOf(text).height() + 16);
}

ChatSystemMessageCell::ChatSystemMessageCell() : TableViewCell(CellStyle::kDefault, kReuseIdentifier) {
  setSelectionStyle(CellSelectionStyle::kNone);
  setBackgroundColor(Qt::transparent);
  Label& label = *textLabel();
  label.setFont(font());
  label.setTextColor(rgb(255, 51, 0));
  label.setNumberOfLines(0);
  label.setLineBreak(LineBreak::kCharacterWrap);
  label.setAlignment(TextAlignment::kCenter);
  label.setCornerRadius(5);
  label.setClipsToBounds(true);
}

void ChatSystemMessageCell::layoutSubviews() {
  TableViewCell::layoutSubviews();
  Label& label = *textLabel();
  label.setBackgroundColor(white(1, 0.5));
  const QSizeF size = sizeOf(label.text());
  const double labelWidth = size.width() + 20;
  label.setFrame({(width() - labelWidth) / 2, 0, labelWidth, size.height() + 6});
}
