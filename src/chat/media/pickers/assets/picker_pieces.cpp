#include "chat/media/pickers/assets/picker_pieces.h"

#include "platform/base/thread_manager.h"
#include "utilities/images.h"
#include "utilities/theme.h"

Image asset_picker::imageNamed(const QString& name) {
  return images::pngImageNamed(themeFolder() + "/AssetPicker.bundle/" + name);
}

QString asset_picker::getNewTimeFromSecond(double seconds) {
  const int whole = seconds > 0 ? int(std::min(seconds, 1e9)) : 0;
  return QString::asprintf("%02d:%02d", whole / 60, whole % 60);
}

void asset_picker::measure(const PhotoAsset& film, std::function<void(double)> done) {
  ThreadManager::executeInBackgroundWithBlock([film, done = std::move(done)] { done(film.duration()); });
}
