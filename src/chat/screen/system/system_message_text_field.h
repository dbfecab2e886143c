#pragma once

#include "platform/views/tree/view.h"

class Label;

// A caption and, beside it, its value.
class SystemMessageTextField : public View {
 public:
  SystemMessageTextField(const QRectF& frame, double leftViewWidth);

  // The row grows with it.
  void setValue(const QString& value);

  const std::shared_ptr<Label> leftView, rightView;

 private:
  std::shared_ptr<Label> addLabel(double left, double right);
};
