#include "platform/device/system_sound.h"

#include "platform/device/sound/sound_hardware.h"

namespace {

std::function<void(const QString&)>& installed() {
  static std::function<void(const QString&)> player;
  return player;
}

}  // namespace

void system_sound::play(const QString& name) {
  if (installed()) return installed()(name);
  if (SoundHardware* const hardware = SoundHardware::current()) hardware->playEffect(name);
}

void system_sound::vibrate() {
  if (installed()) installed()("vibrate");
}

void system_sound::setPlayer(std::function<void(const QString& name)> player) {
  installed() = std::move(player);
}
