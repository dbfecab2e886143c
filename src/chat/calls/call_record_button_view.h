#pragma once

#include "platform/views/tree/view.h"

// The bar below the calls with a person, with a button for each kind of call.
class CallRecordButtonView : public View {
 public:
  static constexpr double kHeight = 45;
  enum Kind { kAudio = 0, kVideo = 1 };

  CallRecordButtonView(const QRectF& frame, const std::function<void(Kind)>& callBlock);
};
