#pragma once

#include "platform/views/tree/view.h"

class Label;
class VBPhoto;

// Up to three lines about a photo, at the foot of its page.
class VBCaptionView : public View {
 public:
  explicit VBCaptionView(const VBPhoto& photo);
  QSizeF sizeThatFits(const QSizeF& size) const override;

 private:
  const std::shared_ptr<Label> label_;
};
