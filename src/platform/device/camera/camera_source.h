#pragma once

#include <functional>
#include <QImage>

// Where the pictures of a camera come from: the hardware, a folder, a test. It runs while it exists. Main
// thread.
class CameraSource {
 public:
  // Both may be called on any thread, also after the source has gone.
  struct Receiver {
    std::function<void(const QImage&)> frame;
    std::function<void()> failed;
  };

  virtual ~CameraSource() = default;
  virtual bool hasTorch() const { return false; }
  virtual void setTorch(bool /*isOn*/) {}
};
