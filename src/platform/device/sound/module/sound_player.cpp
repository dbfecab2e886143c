#include <map>
#include <QSoundEffect>
#include <QString>
#include <QUrl>

// Called by name from system_sound.cpp. Main thread.
extern "C" Q_DECL_EXPORT void yarrowenPlaySound(const QString& name) {
  // Each is loaded once. They are never destroyed: at the program's end the loudspeaker may have gone first.
  static auto* effects = new std::map<QString, QSoundEffect*>();
  auto*& effect = (*effects)[name];
  if (!effect) {
    effect = new QSoundEffect();
    effect->setSource(QUrl("qrc:/sounds/" + name + ".wav"));
  }
  effect->play();
}
