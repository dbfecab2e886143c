#include "platform/device/camera/camera_view.h"

#include "platform/base/operation_queue.h"
#include "platform/device/codes/qr_code.h"
#include "platform/views/motion/sight.h"
#include "platform/views/tree/application_notices.h"

CameraView::CameraView(const QRectF& frame) : FrameView(frame) { setFills(true); }

void CameraView::start() {
  absence_ = observe(kApplicationWillResignActiveNotification, [this](const Notification&) { rest(); });
  presence_ = observe(kApplicationDidBecomeActiveNotification, [this](const Notification&) { run(); });
  if (sight::isSeen()) run();
}

void CameraView::stop() {
  absence_.end();
  presence_.end();
  rest();
}

void CameraView::run() {
  if (camera_.isRunning()) return;
  camera_.start(
      [this](const QImage& frame) {
        setPicture(frame);
        if (didReadCode && !isSearching_) search(frame);
      },
      [this] {
        stop();
        if (const auto tell = didFail) tell();
      });
}

void CameraView::rest() {
  camera_.stop();
  search_.renew();
  isSearching_ = false;
}

void CameraView::search(const QImage& frame) {
  static auto* const queue = new SerialQueue("codes");
  isSearching_ = true;
  queue->async([frame, done = search_.onMain([this](const std::optional<QString>& text) {
    isSearching_ = false;
    if (const auto tell = didReadCode; tell && text) tell(*text);
  })] { done(qr_code::read(frame)); });
}
