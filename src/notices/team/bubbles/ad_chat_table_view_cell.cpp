#include "notices/team/bubbles/ad_chat_table_view_cell.h"

#include "notices/team/ad_time_pill.h"
#include "notices/team/bubbles/ad_sharp_angle_view.h"
#include "notices/team/models/ad_message.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "utilities/images.h"

AdChatTableViewCell::AdChatTableViewCell(bool isMy)
    : TableViewCell(CellStyle::kDefault, "kReuseCellIndetifier"),
      avatarView(std::make_shared<ImageView>(QRectF(10, 10, 40, 40))),
      baseView(std::make_shared<AdSharpAngleView>(isMy)),
      timeLabel(std::make_shared<AdTimePill>(14, Font::system(14).lineHeight() + 4)),
      audioDurationView(std::make_shared<AdTimePill>(14, timeLabel->height())) {
  setBackgroundColor(Qt::transparent);
  setSelectionStyle(CellSelectionStyle::kNone);
  if (!isMy) {
    avatarView->setImage(images::pngImageNamed("logo"));
    addSubview(avatarView);
  }
  audioDurationView->setBackgroundColor(white(0, 0.26));
  audioDurationView->setHidden(true);
  addSubview(baseView);
  addSubview(timeLabel);
  addSubview(audioDurationView);
  baseView->didFetchVoice = [this](bool canPlay) {
    allowPlay = canPlay;
    audioDurationView->setHidden(!canPlay);
  };
}

void AdChatTableViewCell::updateCell(const AdCellAttributes& layout, const AdMessage& message) {
  const auto first = layout.contentAttributes.value(0).type;
  const bool isVoice = first == AdCellContentAttributes::kVoice;
  allowPlay = false;
  audioDurationView->setHidden(!isVoice);
  if (isVoice || first == AdCellContentAttributes::kPicture) {
    baseView->updateSharpAngleView2(layout, message.isRight);
  } else {
    baseView->updateSharpAngleView(layout, message.isRight);
  }
  const double top = timeLabel->showTimeOf(message);
  avatarView->setFrame({10, top, 40, 40});
  const double left =
      message.isRight ? Phone::shared().applicationFrame().width() - baseView->width() - 10 : 60;
  baseView->setFrame({{left, top}, baseView->frame().size()});
  audioDurationView->setText(QString::number(layout.audioDuration) + '"');
  audioDurationView->setFrame(
      {message.isRight ? left - 45 : baseView->frame().right() + 10, top + 20, 35, 20});
}

void AdChatTableViewCell::prepareForReuse() {
  baseView->blinkEnd();
  baseView->clear();
}
