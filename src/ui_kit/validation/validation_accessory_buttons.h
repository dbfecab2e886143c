#pragma once

#include "platform/base/localized.h"
#include "ui_kit/validation/validation_button.h"

// "Agree" and "refuse", beside a request that waits for the user.
class ValidationAccessoryButtons : public View {
 public:
  static constexpr double kWidth = 105;

  ValidationAccessoryButtons() : View(QRectF(0, 0, kWidth, 28)) {
    addSubview(agreeButton);
    addSubview(refuseButton);
  }

  // The buttons get it too, so that their actions find the item.
  void setTag(int tag) {
    View::setTag(tag);
    agreeButton->setTag(tag);
    refuseButton->setTag(tag);
  }

  const std::shared_ptr<ValidationButton> agreeButton =
      std::make_shared<ValidationButton>(QRectF(0, 0, 50, 28), localized("同意"), 15);
  const std::shared_ptr<ValidationButton> refuseButton =
      std::make_shared<ValidationButton>(QRectF(55, 0, 50, 28), localized("拒绝"), 15);
};
