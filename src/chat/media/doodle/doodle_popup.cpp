#include "chat/media/doodle/doodle_popup.h"

#include "platform/views/tree/color.h"
#include "utilities/images.h"

namespace {
constexpr QSizeF kArrow(14, 11);
constexpr double kCell = 43;
}  // namespace

DoodlePopup::DoodlePopup(const QSizeF& body)
    : ImageView(QRectF(0, 0, body.width(), body.height() + kArrow.height())) {
  View::setUserInteractionEnabled(true);
}

void DoodlePopup::showFromView(const View& button, double reach, double arrowOffset) {
  setImage(images::imageWithRectSize({width(), height() - kArrow.height()}, kArrow, arrowOffset,
                                     rgb(245, 245, 245), rgb(200, 199, 204), 0.5));
  View& bar = *button.superview();
  setFrame(
      bar.convert(QRectF(button.center().x() - reach, -5 - height(), width(), height()), bar.superview()));
  if (!isShow()) bar.superview()->addSubview(ref(this));
}

int DoodlePopup::indexForPoint(const QPointF& point) {
  const int column = int((point.x() - 4) / kCell), row = int((point.y() - 4) / kCell);
  return column < 0 || column > 2 || row < 0 || row > 2 ? kNoCell : row * 3 + column;
}

QPointF DoodlePopup::placeOfCell(int index, double margin) {
  const int row = index / 3;
  return {margin + kCell * (index % 3), margin + kCell * row};
}
