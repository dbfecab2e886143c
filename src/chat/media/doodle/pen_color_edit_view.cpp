#include "chat/media/doodle/pen_color_edit_view.h"

#include "platform/base/delegate.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/color.h"
#include "utilities/images.h"

const std::array<QColor, 9> PenColorEditView::colorsArray{
    QColor(239, 37, 37), QColor(247, 99, 26),  QColor(247, 239, 26),
    QColor(47, 206, 40), QColor(40, 204, 206), QColor(40, 94, 206),
    QColor(0, 0, 0),     QColor(206, 40, 200), QColor(255, 255, 255)};

void PenColorEditView::showFromView(const View& button, int colorIndex) {
  selectedIndex_ = colorIndex;
  showGridFromView(button);
}

void PenColorEditView::touchesEnded(Touch& touch) {
  const int index = indexForPoint(touch.location(this));
  if (index == kNoCell) return;
  selectedIndex_ = index;
  setNeedsDisplay();
  ask(delegate, &pPenColorEditViewDelegate::pickIndex, *this, index);
}

void PenColorEditView::draw(QPainter& painter) {
  DoodlePopup::draw(painter);
  painter.setPen(QPen(rgb(73, 73, 73), 1, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
  for (int i = 0; i < int(colorsArray.size()); ++i) {
    painter.setBrush(colorsArray[i]);
    painter.drawRect(QRectF(placeOfCell(i, 9), QSizeF(34, 34)));
  }
  Image mark = images::pngImageNamed("blue122/scrawl_choose");
  if (qGray(colorsArray[selectedIndex_].rgb()) > 200) mark = mark.tinted(rgb(73, 73, 73));
  QRectF place(QPointF(), mark.size());
  place.moveCenter(placeOfCell(selectedIndex_, 26));
  mark.draw(painter, place);
}
