#include "notices/team/bubbles/ad_chat_table_view_cell.h"

#include "chat/screen/rows/chat_table_view_cell.h"
#include "notices/team/ad_time_pill.h"
#include "notices/team/bubbles/ad_sharp_angle_view.h"
#include "notices/team/models/ad_message.h"
#include "platform/base/delegate.h"
#include "platform/views/touches/long_press_gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/alerts/choice_sheet.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

std::weak_ptr<AdChatTableViewCellDelegate> AdChatTableViewCell::delegate;

AdChatTableViewCell::AdChatTableViewCell(bool isMy, bool hasNoticeButton)
    : TableViewCell(CellStyle::kDefault, "kReuseCellIndetifier"),
      avatarView(std::make_shared<ImageView>(QRectF(10, 10, 40, 40))),
      baseView(std::make_shared<AdSharpAngleView>(isMy, hasNoticeButton)),
      timeLabel(std::make_shared<AdTimePill>(14, Font::system(14).lineHeight() + 4)),
      audioDurationView(std::make_shared<AdTimePill>(14, timeLabel->height())),
      audioUnreadView(std::make_shared<ImageView>(images::pngImageNamed("blue122/bottombar-new"))) {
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
  audioUnreadView->setHidden(true);
  addSubview(audioUnreadView);
  baseView->didFetchVoice = [this, isMy](bool canPlay) {
    allowPlay = canPlay;
    audioDurationView->setHidden(!canPlay);
    audioUnreadView->setHidden(!canPlay || isMy);
  };
  baseView->didPressVoice = [this] {
    audioUnreadView->setHidden(true);
    ask(delegate, &AdChatTableViewCellDelegate::chatTableViewCellAudioPress, *this);
  };
  const auto press = std::make_shared<LongPressGestureRecognizer>();
  press->addAction([this](GestureRecognizer& recognizer) {
    if (recognizer.state() == GestureRecognizer::kBegan) longPressHandle();
  });
  addGestureRecognizer(press);
}

void AdChatTableViewCell::longPressHandle() {
  using Delegate = AdChatTableViewCellDelegate;
  const auto screen = delegate.lock();
  const int offered = ask(delegate, &Delegate::chatTableViewCellLongPressResponseType, 0, *this);
  std::vector<choice_sheet::Choice> choices;
  for (const auto& [bit, title, call] :
       {std::tuple{ChatTableViewCell::kMenuCopy, "copy1", &Delegate::cellCopy},
        {ChatTableViewCell::kMenuTransmit, "转发", &Delegate::cellTransmit},
        {ChatTableViewCell::kMenuAddToEmoticon, "添加至表情", &Delegate::cellAddToEmoticon},
        {ChatTableViewCell::kMenuSearchResult, "查看前后消息", &Delegate::cellSearchResult},
        {ChatTableViewCell::kMenuTuya, "涂鸦", &Delegate::cellTuya}}) {
    if (!(offered & bit) || !((*screen).*call)) continue;
    choices.push_back({title, [cell = weak(this), call] {
                         if (const auto kept = cell.lock()) ask(delegate, call, *kept);
                       }});
  }
  if (!choices.empty()) choice_sheet::show({}, choices);
}

void AdChatTableViewCell::updateCell(const AdCellAttributes& layout, const AdMessage& message) {
  const auto first = layout.contentAttributes.value(0).type;
  const bool isVoice = first == AdCellContentAttributes::kVoice;
  allowPlay = false;
  audioDurationView->setHidden(!isVoice);
  audioUnreadView->setHidden(true);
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
  frame::setOrigin(*audioUnreadView, {baseView->frame().right() + 50, top + 25});
}

void AdChatTableViewCell::prepareForReuse() {
  baseView->blinkEnd();
  baseView->clear();
}
