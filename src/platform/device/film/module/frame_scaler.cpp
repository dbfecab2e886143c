#include "platform/device/film/module/frame_scaler.h"

#include "platform/device/film/module/usual_colours.h"

extern "C" {
#include <libavutil/frame.h>
#include <libswscale/swscale.h>
}

#include <QScopeGuard>
#include <QTransform>
#include <QVideoFrame>

namespace {

AVPixelFormat formatOf(QVideoFrameFormat::PixelFormat format) {
  switch (format) {
    case QVideoFrameFormat::Format_YUV420P:
      return AV_PIX_FMT_YUV420P;
    case QVideoFrameFormat::Format_YUV420P10:
      return AV_PIX_FMT_YUV420P10;
    case QVideoFrameFormat::Format_YUV422P:
      return AV_PIX_FMT_YUV422P;
    case QVideoFrameFormat::Format_NV12:
      return AV_PIX_FMT_NV12;
    case QVideoFrameFormat::Format_NV21:
      return AV_PIX_FMT_NV21;
    case QVideoFrameFormat::Format_P010:
      return AV_PIX_FMT_P010;
    case QVideoFrameFormat::Format_P016:
      return AV_PIX_FMT_P016;
    case QVideoFrameFormat::Format_YUYV:
      return AV_PIX_FMT_YUYV422;
    case QVideoFrameFormat::Format_UYVY:
      return AV_PIX_FMT_UYVY422;
    case QVideoFrameFormat::Format_Y8:
      return AV_PIX_FMT_GRAY8;
    case QVideoFrameFormat::Format_RGBA8888:
    case QVideoFrameFormat::Format_RGBX8888:
      return AV_PIX_FMT_RGB0;
    case QVideoFrameFormat::Format_BGRA8888:
    case QVideoFrameFormat::Format_BGRX8888:
      return AV_PIX_FMT_BGR0;
    default:
      return AV_PIX_FMT_NONE;
  }
}

int colourSpaceOf(const AVFrame& frame) {
  if (frame.colorspace == AVCOL_SPC_BT2020_NCL) return SWS_CS_BT2020;
  return frame.colorspace == AVCOL_SPC_BT709 ? SWS_CS_ITU709 : SWS_CS_DEFAULT;
}

QSize beforeTurn(const QSize& size, int rotation) { return rotation % 180 != 0 ? size.transposed() : size; }

QImage turned(const QImage& picture, int rotation) {
  return rotation == 0 ? picture : picture.transformed(QTransform().rotate(rotation));
}

}  // namespace

FrameScaler::~FrameScaler() { sws_freeContext(context_); }

QImage FrameScaler::scaled(const AVFrame& frame, const QSize& size, int rotation) {
  const QSize target = beforeTurn(size, rotation);
  const bool isBright = isForBrightScreens(frame.color_trc);
  // Brightened, even the smallest errors of a colour are seen.
  const int quality = SWS_BILINEAR | (isBright ? SWS_FULL_CHR_H_INT : 0);
  context_ =
      sws_getCachedContext(context_, frame.width, frame.height, AVPixelFormat(frame.format), target.width(),
                           target.height(), AV_PIX_FMT_RGB32, quality, nullptr, nullptr, nullptr);
  // The library writes whole blocks of pixels, also beyond the end of a line.
  QImage wide((target.width() + 31) / 16 * 16, target.height() + 1, QImage::Format_RGB32);
  if (!context_ || wide.isNull()) return {};
  const int* colours = sws_getCoefficients(colourSpaceOf(frame));
  sws_setColorspaceDetails(context_, colours, frame.color_range == AVCOL_RANGE_JPEG, colours, 1, 0, 1 << 16,
                           1 << 16);
  uint8_t* const planes[4] = {wide.bits()};
  const int strides[4] = {int(wide.bytesPerLine())};
  if (sws_scale(context_, frame.data, frame.linesize, 0, frame.height, planes, strides) <= 0) return {};
  QImage picture = wide.copy(QRect(QPoint(), target));
  if (isBright) giveUsualColours(picture, frame.color_trc);
  return turned(picture, rotation);
}

QImage FrameScaler::scaled(QVideoFrame frame, const QSize& size, int rotation) {
  if (!frame.isValid() || !frame.map(QVideoFrame::ReadOnly)) return {};
  const auto unmap = qScopeGuard([&] { frame.unmap(); });
  const AVPixelFormat format = formatOf(frame.pixelFormat());
  if (format == AV_PIX_FMT_NONE) {
    const bool isJpeg = frame.pixelFormat() == QVideoFrameFormat::Format_Jpeg;
    const QImage whole =
        isJpeg ? QImage::fromData(frame.bits(0), frame.mappedBytes(0), "JPEG") : frame.toImage();
    return whole.isNull() ? whole : turned(whole.scaled(beforeTurn(size, rotation)), rotation);
  }
  AVFrame planes{};
  planes.width = frame.width();
  planes.height = frame.height();
  planes.format = format;
  const QVideoFrameFormat surface = frame.surfaceFormat();
  planes.colorspace =
      surface.colorSpace() == QVideoFrameFormat::ColorSpace_BT709 ? AVCOL_SPC_BT709 : AVCOL_SPC_UNSPECIFIED;
  planes.color_range =
      surface.colorRange() == QVideoFrameFormat::ColorRange_Full ? AVCOL_RANGE_JPEG : AVCOL_RANGE_MPEG;
  for (int plane = 0; plane < frame.planeCount(); ++plane) {
    planes.data[plane] = frame.bits(plane);
    planes.linesize[plane] = frame.bytesPerLine(plane);
  }
  return scaled(planes, size, rotation);
}
