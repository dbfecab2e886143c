#pragma once

#include <QImage>

class QVideoFrame;
struct AVFrame;
struct SwsContext;

// Makes pictures of decoded frames. Qt's own way goes through OpenGL, which without a graphics card is slow
// and gives wrong colours. One thread at a time.
class FrameScaler {
 public:
  FrameScaler() = default;
  ~FrameScaler();
  FrameScaler(const FrameScaler&) = delete;
  FrameScaler& operator=(const FrameScaler&) = delete;

  // `size` is that of the result, which is turned clockwise by `rotation` degrees. Null when that fails.
  QImage scaled(const AVFrame& frame, const QSize& size, int rotation);
  QImage scaled(QVideoFrame frame, const QSize& size, int rotation);

 private:
  SwsContext* context_ = nullptr;
};
