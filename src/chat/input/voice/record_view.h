#pragma once

#include "platform/views/tree/view.h"

class Label;

// What one holds down to talk. Its touches go on to the bar's screen.
class RecordView : public View {
 public:
  explicit RecordView(const QRectF& frame);

  void setTitle(const QString& title);
  void setPressed(bool isPressed);

 private:
  std::shared_ptr<Label> titleLabel_;
};
