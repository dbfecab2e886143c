#include "chat/calls/call_record_section_header_view.h"

#include "platform/views/text/font.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"

#include <cmath>

CallRecordSectionHeaderView::CallRecordSectionHeaderView(const QRectF& frame, const QString& day)
    : View(frame) {
  setBackgroundColor(Qt::white);
  const auto label = std::make_shared<Label>();
  label->setFont(Font::system(20));
  label->setText(day);
  const double textWidth = std::ceil(label->sizeThatFits({}).width());
  label->setFrame({10, 0, textWidth, label->font().lineHeight()});
  addSubview(label);
  const double left = textWidth + 20;
  const auto line = std::make_shared<View>(QRectF(left, std::floor(height() / 2), width() - left, 0.5));
  line->setBackgroundColor(white(179 / 255.0));
  addSubview(line);
}
