#include "utilities/device.h"

#include "platform/base/notification_center.h"
#include "platform/base/user_defaults.h"
#include "utilities/digests.h"

#include <QDir>
#include <QFileInfo>
#include <QUuid>

QString device::deviceId() {
  static const QString id = [] {
    const QString key = "deviceIdentifier";
    UserDefaults& defaults = UserDefaults::standard();
    if (defaults.text(key).isEmpty()) defaults.set(key, QUuid::createUuid().toString(QUuid::WithoutBraces));
    return digests::md5(defaults.text(key));
  }();
  return id;
}

bool device::isCaptureAuthorization() {
  const QFileInfoList cameras = QDir("/dev").entryInfoList({"video*"}, QDir::System);
  return cameras.isEmpty() || std::any_of(cameras.begin(), cameras.end(),
                                          [](const QFileInfo& camera) { return camera.isReadable(); });
}

QString application::shortVersion() { return YARROWEN_SHORT_VERSION; }
QString application::appVersion() { return shortVersion() + "." YARROWEN_BUILD; }

QString application::deviceToken() {
  const QString token = UserDefaults::standard().text(kDeviceTokenKey);
  return token.isNull() ? QString("") : token;
}

bool application::isPushRegistered() { return !UserDefaults::standard().text(kPushTokenSetting).isEmpty(); }

void application::registerPush() {
  if (!isPushRegistered() || UserDefaults::standard().flag(deviceTokenRegisteredKey())) return;
  const QByteArray digits = UserDefaults::standard().text(kPushTokenSetting).toLatin1();
  postNotification(kDidRegisterForPushNotification, QByteArray::fromHex(digits));
}

QString application::deviceTokenRegisteredKey() { return "DeviceTokenRegistered-" + appVersion(); }
