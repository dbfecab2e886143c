#include "chat/calls/call_record_button_view.h"

#include "platform/base/localized.h"
#include "platform/objects/entity.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/control.h"
#include "platform/views/text/font.h"
#include "platform/views/tree/color.h"
#include "utilities/theme.h"

CallRecordButtonView::CallRecordButtonView(const QRectF& frame, const std::function<void(Kind)>& callBlock)
    : View(frame) {
  setBackgroundColor(rgb(246, 246, 248));
  const double half = width() / 2;
  for (const Kind kind : {kVideo, kAudio}) {
    const auto button = std::make_shared<Button>(QRectF(kind == kVideo ? 0 : half, 0, half, kHeight));
    button->setTitle(localized(kind == kVideo ? "视频通话" : "语音通话"));
    button->setImage(themeImage(kind == kVideo ? "record_Video.png" : "record_Tel"));
    button->setFont(Font::system(22));
    button->setTitleColor(ThemeManager::themeButtonColor());
    button->setTitleColor(white(0.5), Control::kHighlighted);
    button->setImageInsets({10, 0, 15, 0});
    button->setTitleInsets({15, 0, 10, 0});
    button->addAction(ControlEvent::kTouchUpInside, [callBlock, kind](Control&) { callBlock(kind); });
    addSubview(button);
  }
  for (const QRectF& place : {QRectF(half, 0, 0.5, kHeight), QRectF(0, 0, width(), 0.5)}) {
    const auto line = std::make_shared<View>(place);
    line->setBackgroundColor(white(179 / 255.0));
    addSubview(line);
  }
}
