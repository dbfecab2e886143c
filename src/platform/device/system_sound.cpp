#include "platform/device/system_sound.h"

#include <map>
#include <memory>
#include <QSoundEffect>
#include <QUrl>

namespace {

std::function<void(const QString&)>& installed() {
  static std::function<void(const QString&)> player;
  return player;
}

}  // namespace

void system_sound::play(const QString& name) {
  if (installed()) return installed()(name);
  // Each is loaded once. They are never destroyed: at the program's end the loudspeaker may have gone first.
  static auto* effects = new std::map<QString, QSoundEffect*>();
  auto*& effect = (*effects)[name];
  if (!effect) {
    effect = new QSoundEffect();
    effect->setSource(QUrl("qrc:/sounds/" + name + ".wav"));
  }
  effect->play();
}

void system_sound::vibrate() {
  if (installed()) installed()("vibrate");
}

void system_sound::setPlayer(std::function<void(const QString& name)> player) {
  installed() = std::move(player);
}
