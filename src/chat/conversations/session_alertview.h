#pragma once

#include "platform/views/tree/view.h"

class ImageView;
class Label;

// The strip above the conversations that tells what the user should know of the account: there is no network,
// or messages are read at the computer as well. The latter opens the screen about the computer.
class SessionAlertview : public View {
 public:
  explicit SessionAlertview(const QRectF& frame);

  // Bits of Accountx::Type; the first that is set decides. Without one the strip keeps its look.
  void setType(unsigned type);

  void layoutSubviews() override;

 private:
  std::shared_ptr<ImageView> alertImage_, actionImage_, rightImage_;
  std::shared_ptr<Label> textLabel_;
};
