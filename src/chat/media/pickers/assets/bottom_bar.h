#pragma once

#include "platform/views/tree/view.h"

class Label;
class Slider;

// At the foot of a film that plays: the time so far, a slider to seek with, and the whole time.
class BottomBar : public View {
 public:
  BottomBar();

  std::function<void(double part)> slideDidEnd;  // wherever the finger has left

  void setDuration(double seconds);
  // Leaves alone a slider that is being held.
  void setTime(double seconds, double total);
  const std::shared_ptr<Slider>& slider() const { return slider_; }
  void layoutSubviews() override;

 private:
  const std::shared_ptr<Label> leftTimeLabel_, rightTimeLabel_;
  const std::shared_ptr<Slider> slider_;
};
