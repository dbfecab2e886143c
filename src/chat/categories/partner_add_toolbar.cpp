#include "chat/categories/partner_add_toolbar.h"

#include "platform/base/localized.h"
#include "platform/views/controls/control.h"
#include "platform/views/tree/color.h"
#include "ui_kit/controls/bg_color_button.h"

PartnerAddToolbar::PartnerAddToolbar(const QRectF& frame, std::function<void()> broadCastCreate)
    : View(frame) {
  setBackgroundColor(white(231 / 255.0));
  const auto button = std::make_shared<BGColorButton>(rgb(74, 187, 69), rgb(25, 151, 24));
  button->setFrame({12, 6, width() - 24, 32});
  button->setTitle(localized("发送广播消息"));
  button->addAction(ControlEvent::kTouchUpInside,
                    [create = std::move(broadCastCreate)](Control&) { create(); });
  addSubview(button);
}
