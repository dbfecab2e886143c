#pragma once

#include "platform/base/site_settings.h"
#include "platform/device/camera/camera_source.h"
#include "platform/device/lifetime.h"

inline constexpr SiteSetting kCameraFolder{"cameraFolder"};

// The machine's camera; where there is none, the pictures of the folder that the site settings name. Main
// thread. Screens show it with a CameraView.
class Camera {
 public:
  static bool isAvailable();

  // Both come later, on the main queue, and never after stop(). A failure comes once and ends the run.
  void start(std::function<void(const QImage&)> frame, std::function<void()> failed);
  void stop();
  bool isRunning() const { return source_ != nullptr; }

  bool hasTorch() const { return source_ && source_->hasTorch(); }
  bool isTorchOn() const { return isTorchOn_; }
  void setTorch(bool isOn);  // nothing without one; it goes out when the camera stops

  // For tests: takes the place of camera and folder; none gives it back.
  using Opener = std::function<std::unique_ptr<CameraSource>(CameraSource::Receiver)>;
  static void setStandIn(Opener opener);

 private:
  std::unique_ptr<CameraSource> source_;
  Lifetime run_;
  bool isTorchOn_ = false;
};
