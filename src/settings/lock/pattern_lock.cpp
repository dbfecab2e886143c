#include "settings/lock/pattern_lock.h"

#include "api/accountx.h"
#include "platform/base/keychain.h"
#include "platform/base/user_defaults.h"
#include "utilities/data_util.h"

namespace pattern_lock {

bool isOn() { return DataUtil::getOpenGesturesPassword() == "on"; }

void setOn(bool isOn) {
  UserDefaults::standard().set(kOpenGesturesPasswordKey, QString(isOn ? "on" : "off"));
}

QString pattern() { return DataUtil::getGesturesPassword("kGesturesPassword"); }

bool isOutOfReach() { return pattern().isEmpty() && !Keychain::shared().knowsAll(); }

bool hasPattern() { return !pattern().isEmpty() || (isOn() && isOutOfReach()); }

void setPattern(const QString& pattern) {
  Keychain::shared().setText(kKeychainService, kGesturesPasswordKey, pattern);
  setOn(!pattern.isEmpty());
}

void resetKeepPassword(const QString& name) {
  const auto saved = Accountx::savedAccountWithName(name);
  if (!saved) return;
  saved->setKeepPassword(true);
  saved->saveToFile();
}

}  // namespace pattern_lock
