#include "notices/team/models/ad_text_message.h"

#include "notices/team/bubbles/ad_cell_attributes.h"
#include "platform/views/text/text_layout.h"

double AdTextMessage::calculateHeight() {
  const QSizeF needed = TextLayout::measure(text, Font::system(14), {180, TextLayout::kUnlimited});
  size = {std::ceil(needed.width()), std::ceil(needed.height())};
  return std::max(size.height() + 20, 40.0) + 20 + timeLabelHeight();
}

double AdTextMessage::cellHeight() {
  if (height >= 1) return height;
  AdCellAttributes row;
  row.seperateTextContent(text);
  return height = std::ceil(float(row.cellHighFromChat({.hasTimeLabel = timeType == kShowsTime})));
}
