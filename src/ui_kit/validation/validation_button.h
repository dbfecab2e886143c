#pragma once

#include "platform/views/controls/button.h"
#include "platform/views/tree/color.h"

// A word in a thin black frame; blue while it is pressed or selected.
class ValidationButton : public Button {
 public:
  ValidationButton(const QRectF& frame, const QString& title, double fontSize) : Button(frame) {
    setTitle(title);
    setFont(Font::system(fontSize));
    setCornerRadius(5);
    setTitleColor(Qt::black);
    setTitleColor(blue(), kHighlighted);
    setTitleColor(blue(), kSelected);
    setBorder(1, Qt::black);
  }

 protected:
  void stateDidChange() override {
    Button::stateDidChange();
    setBorder(1, isHighlighted() || isSelected() ? blue() : QColor(Qt::black));
  }

 private:
  static QColor blue() { return rgb(29, 147, 221); }
};
