#include "chat/input/voice/zhe_zhao_ceng.h"

#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"

#include <QPainter>

ZheZhaoCeng::ZheZhaoCeng() : Control(Phone::shared().screenBounds()) {}

void ZheZhaoCeng::draw(QPainter& painter) {
  constexpr double kBar = 44;
  painter.fillRect(bounds().adjusted(0, Phone::shared().statusBarHeight + kBar, 0, -kBar), white(0, 0.4));
}
