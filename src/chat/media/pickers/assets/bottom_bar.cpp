#include "chat/media/pickers/assets/bottom_bar.h"

#include "chat/media/pickers/assets/picker_pieces.h"
#include "platform/views/controls/slider.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"

BottomBar::BottomBar()
    : leftTimeLabel_(std::make_shared<Label>()),
      rightTimeLabel_(std::make_shared<Label>()),
      slider_(std::make_shared<Slider>()) {
  View::setBackgroundColor(white(0, 0.65));
  for (const auto& label : {leftTimeLabel_, rightTimeLabel_}) {
    label->setFont(Font::system(12));
    label->setTextColor(Qt::white);
    label->setAlignment(TextAlignment::kCenter);
    label->setText("00:00");
    addSubview(label);
  }
  slider_->setTrackColors(rgb(36, 160, 252), white(0.5, 0.5));
  slider_->setThumbImage(asset_picker::imageNamed("dot"));
  for (const auto event : {ControlEvent::kTouchUpInside, ControlEvent::kTouchUpOutside}) {
    slider_->addAction(event, [this](Control&) {
      if (slideDidEnd) slideDidEnd(slider_->value());
    });
  }
  addSubview(slider_);
}

void BottomBar::setDuration(double seconds) {
  rightTimeLabel_->setText(asset_picker::getNewTimeFromSecond(seconds));
}

void BottomBar::setTime(double seconds, double total) {
  if (slider_->isTracking()) return;
  leftTimeLabel_->setText(asset_picker::getNewTimeFromSecond(seconds));
  slider_->setValue(total > 0 ? seconds / total : 0);
}

void BottomBar::layoutSubviews() {
  constexpr double kLabel = 60;
  leftTimeLabel_->setFrame({0, 0, kLabel, height()});
  rightTimeLabel_->setFrame({width() - kLabel, 0, kLabel, height()});
  slider_->setFrame({kLabel, (height() - 20) / 2, width() - 2 * kLabel, 20});
}
