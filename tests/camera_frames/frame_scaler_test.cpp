#include "platform/device/film/module/frame_scaler.h"

#include <gtest/gtest.h>

#include <QVideoFrame>

namespace {

using Format = QVideoFrameFormat;

// Each plane is filled with its pattern, again and again.
QVideoFrame frameOf(Format::PixelFormat format, const QByteArrayList& patterns) {
  QVideoFrame frame(Format({70, 48}, format));  // its lines are longer than its pixels need
  EXPECT_TRUE(frame.map(QVideoFrame::WriteOnly));
  EXPECT_EQ(frame.planeCount(), patterns.size());
  for (int plane = 0; plane < frame.planeCount(); ++plane) {
    const QByteArray pattern = QByteArray::fromHex(patterns.value(plane, "00"));
    for (int i = 0; i < frame.mappedBytes(plane); ++i)
      frame.bits(plane)[i] = uchar(pattern[i % frame.bytesPerLine(plane) % pattern.size()]);
  }
  frame.unmap();
  return frame;
}

TEST(FrameScaler, OrangeIsOrangeInEveryFormatThatCamerasGive) {
  // Red 255, green 128, blue 0 is Y 0x92, U 0x35, V 0xc1.
  const std::pair<Format::PixelFormat, QByteArrayList> cases[] = {
      {Format::Format_YUYV, {"923592c1"}},          {Format::Format_UYVY, {"3592c192"}},
      {Format::Format_NV12, {"92", "35c1"}},        {Format::Format_NV21, {"92", "c135"}},
      {Format::Format_YUV420P, {"92", "35", "c1"}}, {Format::Format_P010, {"0092", "003500c1"}},
      {Format::Format_RGBX8888, {"ff800000"}},      {Format::Format_BGRA8888, {"0080ffff"}}};
  FrameScaler scaler;
  for (const auto& [format, planes] : cases) {
    SCOPED_TRACE(Format::pixelFormatToString(format).toStdString());
    const QImage picture = scaler.scaled(frameOf(format, planes), {70, 48}, 0);
    ASSERT_EQ(picture.size(), QSize(70, 48));
    for (const QPoint corner : {QPoint(0, 0), QPoint(69, 47)}) {
      const QRgb pixel = picture.pixel(corner);
      EXPECT_NEAR(qRed(pixel), 255, 4);
      EXPECT_NEAR(qGreen(pixel), 128, 4);
      EXPECT_NEAR(qBlue(pixel), 0, 4);
      EXPECT_EQ(qAlpha(pixel), 255);
    }
  }
  EXPECT_TRUE(scaler.scaled(QVideoFrame(), {}, 0).isNull()) << "as a camera gives it when it stops";
}

}  // namespace
