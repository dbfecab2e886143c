#pragma once

#include "platform/views/editing/text_field.h"

// The field of the binding pages: it runs from edge to edge, and its text keeps away from both.
class BindingTextField : public TextField {
 public:
  using TextField::TextField;

  void setButtonHolder(const std::shared_ptr<View>& holder) {
    holderWidth_ = holder->width();
    setRightView(holder);
  }
  // One that only shows stays black, and still takes no caret.
  bool canBecomeFirstResponder() const override { return isUserInteractionEnabled(); }
  QRectF textRect(const QRectF& bounds) const override {
    return bounds.adjusted(16, 0, -16 - holderWidth_, 0);
  }

 private:
  double holderWidth_ = 0;
};
