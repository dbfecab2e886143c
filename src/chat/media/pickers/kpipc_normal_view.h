#pragma once

#include "platform/views/controls/control.h"

class ImageView;
class Label;

// Whether photos are sent as they are, with how large they are. It is selected while on; whoever hears of its
// touch decides. It is as wide as its text.
class KPIPCNormalView : public Control {
 public:
  explicit KPIPCNormalView(double height = 40);
  void updateWithSize(qint64 bytes);  // 0: the word alone

 protected:
  void stateDidChange() override;

 private:
  const std::shared_ptr<ImageView> iconView_;
  const std::shared_ptr<Label> titleLabel_;
};
