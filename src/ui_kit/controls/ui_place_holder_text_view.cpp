#include "ui_kit/controls/ui_place_holder_text_view.h"

#include "platform/views/motion/animation.h"

namespace {

constexpr double kAirBelowCaret = 7;

}  // namespace

void UIPlaceHolderTextView::setPlaceHolder(const QString& text) {
  placeHolder_ = text;
  setPlaceholder(placeHolder_, placeHolderColor_);
}

void UIPlaceHolderTextView::setPlaceHolderColor(const QColor& color) {
  placeHolderColor_ = color;
  setPlaceholder(placeHolder_, placeHolderColor_);
}

void UIPlaceHolderTextView::textDidChange() {
  TextView::textDidChange();
  const double overflow = caretRect().bottom() + kAirBelowCaret - bounds().bottom();
  if (overflow <= 0 || height() <= 0) return;
  animate({0.2}, [&] { setContentOffset(contentOffset() + QPointF(0, overflow)); });
}
