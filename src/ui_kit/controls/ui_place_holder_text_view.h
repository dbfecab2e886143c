#pragma once

#include "platform/views/editing/text_view.h"
#include "platform/views/tree/color.h"

// A text to be typed over several lines, with a hint while it is empty. The line with the caret stays clear
// of the lower edge.
class UIPlaceHolderTextView : public TextView {
 public:
  using TextView::TextView;

  const QString& placeHolder() const { return placeHolder_; }
  void setPlaceHolder(const QString& text);
  const QColor& placeHolderColor() const { return placeHolderColor_; }
  void setPlaceHolderColor(const QColor& color);

 protected:
  void textDidChange() override;

 private:
  QString placeHolder_;
  QColor placeHolderColor_ = palette::placeholder();
};
