#include "platform/device/camera/camera_view.h"

#include "platform/base/operation_queue.h"
#include "platform/device/codes/qr_code.h"

CameraView::CameraView(const QRectF& frame) : FrameView(frame) { setFills(true); }

void CameraView::start() {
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

void CameraView::stop() {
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
