#include "notices/team/ad_time_pill.h"

#include "notices/team/models/ad_message.h"
#include "platform/views/text/text_layout.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"

AdTimePill::AdTimePill(double fontSize, double height) : Label(QRectF(0, 0, 0, height)) {
  setFont(Font::system(fontSize));
  setTextColor(Qt::white);
  setAlignment(TextAlignment::kCenter);
  setBackgroundColor(white(0, 0.4));
  setCornerRadius(height / 2);
}

double AdTimePill::showTimeOf(const AdMessage& message) {
  setHidden(message.timeType != AdMessage::kShowsTime);
  if (isHidden()) return 10;
  setText(message.timeString());
  setBounds({0, 0, TextLayout::measure(text(), font()).width() + 20, height()});
  setCenter({Phone::shared().applicationFrame().width() / 2, 40 - height()});
  return 40;
}
