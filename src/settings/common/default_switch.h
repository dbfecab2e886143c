#pragma once

#include "platform/base/localized.h"
#include "platform/base/user_defaults.h"
#include "ui_kit/rows/row.h"

// A switch that is one of the user defaults: off while there is none, and stored at once.
inline Row defaultSwitch(const QString& titleKey, const QString& key) {
  return {.title = localized(titleKey),
          .isOn = UserDefaults::standard().flag(key),
          .toggled = [key](bool isOn) { UserDefaults::standard().set(key, isOn); }};
}
