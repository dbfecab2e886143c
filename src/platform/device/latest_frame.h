#pragma once

#include <mutex>
#include <QImage>
#include <utility>

// Where a film or a camera leaves its picture for the main thread. One that wasn't fetched in time is
// replaced, so that pictures never heap up. Any thread.
class LatestFrame {
 public:
  // True when there was none: the main thread has to be told.
  bool put(const QImage& frame) {
    const std::lock_guard lock(mutex_);
    return std::exchange(frame_, frame).isNull();
  }
  QImage take() {
    const std::lock_guard lock(mutex_);
    return std::exchange(frame_, {});
  }

 private:
  std::mutex mutex_;
  QImage frame_;
};
