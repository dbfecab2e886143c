#pragma once

#include "platform/views/controls/button.h"
#include "platform/views/text/label.h"

struct BroadCastTextFieldDelegate {
  std::function<void(Button&)> broadCastTextViewClick;
  std::function<void(Button&)> broadCastRightViewClick;
};

// A line above a broadcast: a caption, a value that can be tapped, and perhaps a button to add more.
class BroadCastTextField : public View {
 public:
  BroadCastTextField(int type, const QRectF& frame, double leftViewWidth, bool isSetTextBorder,
                     bool isSetRightView);

  void setLeftViewText(const QString& text) { leftView->setText(text); }
  void setText(const QString& text) { textView->setTitle(text); }

  std::weak_ptr<BroadCastTextFieldDelegate> delegate;
  const int type;  // for whoever made it
  const std::shared_ptr<Label> leftView;
  const std::shared_ptr<Button> textView;
  std::shared_ptr<Button> rightView;
};
