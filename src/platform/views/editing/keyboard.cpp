#include "platform/views/editing/keyboard.h"

#include "platform/base/main_queue.h"
#include "platform/base/notification_center.h"
#include "platform/views/tree/phone.h"

namespace {

const QString kFrame = "frame";
const QString kDuration = "duration";
bool isUp = false;

}  // namespace

bool keyboard::isShown() { return isUp; }

QRectF keyboard::frame(const Notification& notification) {
  return notification.userInfo.value(kFrame).toRectF();
}

double keyboard::duration(const Notification& notification) {
  return notification.userInfo.value(kDuration).toDouble();
}

void keyboard::setShown(bool shown) {
  if (!shown && !isUp) return;
  isUp = shown;  // a change of editor announces it again: the next screen may be another one
  const Phone& phone = Phone::shared();
  const double top = phone.size.height() - (shown ? phone.keyboardHeight : 0);
  const QVariantMap info{{kFrame, QRectF(0, top, phone.size.width(), phone.keyboardHeight)},
                         {kDuration, 0.25}};
  postNotification(shown ? kWillShow : kWillHide, {}, info);
  runOnMain([=] {
    if (isUp == shown) postNotification(shown ? kDidShow : kDidHide, {}, info);
  });
}
