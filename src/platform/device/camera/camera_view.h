#pragma once

#include "platform/base/notification_center.h"
#include "platform/device/camera/camera.h"
#include "platform/device/frame_view.h"

// What the camera sees, filling the view, and the QR codes in it. picture() is the last frame, which stays
// when the camera stops.
class CameraView : public FrameView {
 public:
  explicit CameraView(const QRectF& frame = {});

  std::function<void()> didFail;  // once for a start: there is no camera, or it has gone
  // When set, frames are searched off the main thread; it hears of each frame with a code, never after
  // stop().
  std::function<void(const QString& text)> didReadCode;

  // Nothing while it runs. The camera rests while nobody can see the window.
  void start();
  void stop();
  Camera& camera() { return camera_; }

 private:
  void run();
  void rest();
  void search(const QImage& frame);

  Camera camera_;
  Observation absence_, presence_;  // from start() to stop()
  Lifetime search_;
  bool isSearching_ = false;
};
