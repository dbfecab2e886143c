#include "platform/device/system_sound.h"

#include "platform/base/log.h"

#include <QCoreApplication>
#include <QLibrary>

namespace {

std::function<void(const QString&)>& installed() {
  static std::function<void(const QString&)> player;
  return player;
}

using Play = void (*)(const QString&);

// What plays sounds brings a dozen libraries. They are loaded with the first sound, so that the program's
// start does not feel them.
Play loadPlayer() {
  QLibrary module(QCoreApplication::applicationDirPath() + "/../lib/yarrowen_sound");
  const auto play = reinterpret_cast<Play>(module.resolve("yarrowenPlaySound"));
  if (!play) logWarning("No sounds: " + module.errorString());
  return play;
}

}  // namespace

void system_sound::play(const QString& name) {
  if (installed()) return installed()(name);
  static const Play player = loadPlayer();
  if (player) player(name);
}

void system_sound::vibrate() {
  if (installed()) installed()("vibrate");
}

void system_sound::setPlayer(std::function<void(const QString& name)> player) {
  installed() = std::move(player);
}
