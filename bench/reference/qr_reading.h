#pragma once

#define ZX_USE_UTF8
#include <ZXing/ReadBarcode.h>
#include <QImage>
#include <QString>

// The plain side of the scanner's bar. Only a header, so that only the program that measures it links ZXing.
namespace plain {

// The text of the QR code in a camera's frame; empty without one.
inline QString textOfFrame(const QImage& frame) {
  const QImage grey = frame.convertToFormat(QImage::Format_Grayscale8);
  ZXing::DecodeHints hints;
  hints.setFormats(ZXing::BarcodeFormat::QRCode);
  const auto code = ZXing::ReadBarcode(
      {grey.constBits(), grey.width(), grey.height(), ZXing::ImageFormat::Lum, int(grey.bytesPerLine())},
      hints);
  return code.isValid() ? QString::fromStdString(code.text()) : QString();
}

}  // namespace plain
