#include "ui_kit/people/section_header_view.h"

#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"

SectionHeaderView::SectionHeaderView(const QRectF& frame)
    : View(frame), label_(std::make_shared<Label>(QRectF(10, 3, frame.width() - 10, 18))) {
  setBackgroundColor(rgb(234, 234, 234));
  label_->setFont(Font::system(14));
  addSubview(label_);
}

void SectionHeaderView::draw(QPainter& painter) {
  for (const double y : {0.0, std::floor(height()) - 0.5}) {
    painter.fillRect(QRectF(0, y, std::floor(width()), 0.5), rgb(205, 208, 209));
  }
}
