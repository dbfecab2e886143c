#include "platform/device/system_sound.h"

#include "platform/device/modules.h"
#include "platform/device/sound/audio_session.h"
#include "platform/device/sound/sound_hardware.h"

namespace {

std::function<void(const QString&)>& installedPlayer() {
  static std::function<void(const QString&)> player;
  return player;
}

}  // namespace

void system_sound::play(const QString& name) {
  const AudioSession& session = AudioSession::shared();
  if (session.isActive && session.category == AudioSession::Category::kPlayAndRecord) return;
  if (installedPlayer()) return installedPlayer()(name);
  modules::prepare(SoundHardware::kName, [name] {
    const auto sound = PcmSound::read(":/sounds/" + name + ".wav");
    SoundHardware* const hardware = SoundHardware::current();
    if (sound && hardware) hardware->playEffect(*sound);
  });
}

void system_sound::vibrate() {
  if (installedPlayer()) installedPlayer()("vibrate");
}

void system_sound::setPlayer(std::function<void(const QString& name)> player) {
  installedPlayer() = std::move(player);
}
