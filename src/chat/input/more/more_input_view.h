#pragma once

#include "platform/views/tree/view.h"

class MoreInputButton;

// The panel with what else can be sent. Its screen places it and acts for its buttons.
class MoreInputView : public View {
 public:
  static constexpr double kHeight = 74;  // whatever the frame says

  explicit MoreInputView(const QRectF& frame);

  const std::shared_ptr<MoreInputButton> photoButton, takePhotoButton, fileButton, tuyaButton;

  void draw(QPainter& painter) override;

 private:
  std::shared_ptr<MoreInputButton> addButton(int column, const char* caption);
};
