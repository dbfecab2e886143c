#include "platform/device/codes/codes_module.h"
#include "platform/device/modules.h"

#define ZX_USE_UTF8
#include <qrencode.h>
#include <ZXing/ReadBarcode.h>

namespace {

// The encoding is that of texts which don't tell theirs.
ZXing::Result search(const QImage& picture, const char* encoding) {
  ZXing::DecodeHints hints;
  hints.setFormats(ZXing::BarcodeFormat::QRCode).setBinarizer(ZXing::Binarizer::LocalAverage);
  hints.setCharacterSet(encoding);
  const auto format = picture.depth() == 8 ? ZXing::ImageFormat::Lum : ZXing::ImageFormat::BGRX;
  return ZXing::ReadBarcode(
      {picture.constBits(), picture.width(), picture.height(), format, int(picture.bytesPerLine())}, hints);
}

bool isUtf8(const ZXing::ByteArray& bytes) {
  return QUtf8StringView(reinterpret_cast<const char*>(bytes.data()), qsizetype(bytes.size())).isValidUtf8();
}

struct Codes : CodesModule {
  std::optional<QString> read(const QImage& picture) override {
    try {
      ZXing::Result result = search(picture, "UTF-8");
      if (!result.isValid()) return std::nullopt;
      // Labels that were made on a Chinese desktop often have its own encoding.
      if (!isUtf8(result.bytes())) result = search(picture, "GB18030");
      return QString::fromStdString(result.text());
    } catch (const std::exception&) {  // how the library answers some damaged codes
      return std::nullopt;
    }
  }

  QImage encode(const QByteArray& bytes) override {
    const std::unique_ptr<QRcode, decltype(&QRcode_free)> code(
        QRcode_encodeData(int(bytes.size()), reinterpret_cast<const uchar*>(bytes.constData()), 0,
                          QR_ECLEVEL_H),
        QRcode_free);
    if (!code) return {};
    QImage picture(code->width, code->width, QImage::Format_Grayscale8);
    for (int y = 0; y < code->width; ++y) {
      for (int x = 0; x < code->width; ++x)
        picture.scanLine(y)[x] = code->data[y * code->width + x] & 1 ? 0 : 255;
    }
    return picture;
  }
};

}  // namespace

YARROWEN_MODULE(CodesModule, Codes)
