#include "platform/device/camera/camera.h"

#include "platform/device/camera/folder_camera.h"
#include "platform/device/film/film_module.h"
#include "platform/device/latest_frame.h"
#include "platform/device/modules.h"

#include <QDir>

namespace {

Camera::Opener& standIn() {
  static Camera::Opener opener;
  return opener;
}

// Null without a real camera; a machine that has none is spared the module.
FilmModule* hardware() {
  if (QDir("/dev").entryList({"video*"}, QDir::System).isEmpty()) return nullptr;
  auto* const module = modules::get<FilmModule>();
  return module && module->hasCamera() ? module : nullptr;
}

std::unique_ptr<CameraSource> open(const CameraSource::Receiver& receiver) {
  if (standIn()) return standIn()(receiver);
  if (FilmModule* const module = hardware()) return module->openCamera(receiver);
  const QStringList pictures = FolderCamera::picturesIn(kCameraFolder.text());
  return pictures.isEmpty() ? nullptr : std::make_unique<FolderCamera>(pictures, receiver);
}

}  // namespace

bool Camera::isAvailable() {
  return standIn() || hardware() || !FolderCamera::picturesIn(kCameraFolder.text()).isEmpty();
}

void Camera::start(std::function<void(const QImage&)> frame, std::function<void()> failed) {
  stop();
  const auto latest = std::make_shared<LatestFrame>();
  const auto show = run_.onMain([latest, frame = std::move(frame)] { frame(latest->take()); });
  const auto fail = run_.onMain([this, failed = std::move(failed)] {
    stop();
    if (failed) failed();
  });
  const auto arrive = [latest, show](const QImage& picture) {
    if (!picture.isNull() && latest->put(picture)) show();
  };
  source_ = open({arrive, fail});
  if (!source_) fail();
}

void Camera::stop() {
  setTorch(false);
  run_.renew();
  source_.reset();
}

void Camera::setTorch(bool isOn) {
  isTorchOn_ = isOn && hasTorch();
  if (hasTorch()) source_->setTorch(isOn);
}

void Camera::setStandIn(Opener opener) { standIn() = std::move(opener); }
