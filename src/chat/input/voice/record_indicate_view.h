#pragma once

#include "platform/views/tree/image_view.h"

class Label;

// In the middle of the screen while a voice note is recorded: how loud it is, or that lifting the finger here
// throws it away.
class RecordIndicateView : public ImageView {
 public:
  enum Type { kCancel = 0, kRecording = 1 };

  RecordIndicateView();

  void changeType(Type type);
  void updateVolums(double level);  // 100 is as loud as can be
  const std::shared_ptr<View>& levelMeterLayer() const { return levelMeterLayer_; }

  void didMoveToSuperview() override;

 private:
  Type type_ = kCancel;
  std::shared_ptr<Label> label_;
  std::shared_ptr<View> levelMeterLayer_;
};
