#pragma once

#include <QString>

// What servers are told about this device. Any thread.
namespace device {

// 32 upper-case digits, the same for every account and at every start; made from a random number, so it tells
// nothing about the machine.
QString deviceId();

// False only when the user may not use the cameras there are.
bool isCaptureAuthorization();

}  // namespace device

// What the program tells about itself, and push. Any thread.
namespace application {

QString shortVersion();  // "1.5"
QString appVersion();    // "1.5.1414"

// The token under which servers reach this device; empty without push.
QString deviceToken();
bool isPushRegistered();
// Asks for a token once for each version of the program. It arrives as the object, bytes, of
// kDidRegisterForPushNotification. Desktops have no push service: the token is the one that the setting
// kPushTokenSetting holds in hexadecimal digits, and without it nothing happens.
void registerPush();

inline const QString kPushTokenSetting = "PushToken";
inline const QString kDidRegisterForPushNotification = "kDidRegisterForPushNotification";
inline const QString kDeviceTokenKey = "DeviceTokenString";
// Set to YES when the token has arrived.
QString deviceTokenRegisteredKey();

}  // namespace application
