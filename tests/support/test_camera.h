#pragma once

#include "platform/device/camera/camera.h"

// The camera, for as long as this object exists. It sees what the test holds before it.
class TestCamera {
 public:
  TestCamera() {
    Camera::setStandIn([state = state_](const CameraSource::Receiver& receiver) {
      state->receiver = receiver;
      return std::make_unique<Source>(state);
    });
  }
  ~TestCamera() { Camera::setStandIn({}); }

  // One frame, when the camera runs.
  void show(const QImage& picture) const {
    if (isRunning()) state_->receiver.frame(picture);
  }
  void unplug() const {
    if (isRunning()) state_->receiver.failed();
  }
  bool isRunning() const { return state_->runs > 0; }
  bool isTorchOn() const { return state_->isTorchOn; }

 private:
  struct State {
    CameraSource::Receiver receiver;
    int runs = 0;
    bool isTorchOn = false;
  };
  struct Source : CameraSource {
    explicit Source(std::shared_ptr<State> shared) : state(std::move(shared)) { ++state->runs; }
    ~Source() override { --state->runs; }
    bool hasTorch() const override { return true; }
    void setTorch(bool isOn) override { state->isTorchOn = isOn; }
    const std::shared_ptr<State> state;
  };

  const std::shared_ptr<State> state_ = std::make_shared<State>();
};
