#include "support/hostile_pictures.h"

#include <sys/stat.h>

#include <QBuffer>
#include <QFile>
#include <QImage>
#include <QTemporaryDir>
#include <QtEndian>

namespace {

QByteArray saved(const QImage& image, const char* format) {
  QBuffer file;
  image.save(&file, format);
  return file.data();
}

QImage grey(const QSize& size, QImage::Format format) {
  QImage image(size, format);
  image.fill(format == QImage::Format_Mono ? 0 : 0xff808080);
  return image;
}

QByteArray svgThatReads(const QString& path) {
  return QString(
             R"(<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="90")"
             R"( height="90"><image width="90" height="90" xlink:href="%1"/></svg>)")
      .arg(path)
      .toUtf8();
}

// Reading it never ends, since nobody writes.
QString pipe() {
  static const QTemporaryDir folder;
  const QString path = folder.filePath("pipe");
  mkfifo(QFile::encodeName(path), 0600);
  return path;
}

quint32 crcOf(QByteArrayView bytes) {
  quint32 crc = ~0U;
  for (const char byte : bytes) {
    crc ^= uchar(byte);
    for (int bit = 0; bit < 8; ++bit) crc = crc >> 1 ^ (crc & 1 ? 0xedb88320 : 0);
  }
  return ~crc;
}

// With the data of a small one.
QByteArray pngThatClaims(quint32 side) {
  QByteArray png = saved(grey({40, 40}, QImage::Format_RGB32), "PNG");
  char* const header = png.data() + 12;  // "IHDR", width, height ...
  qToBigEndian(side, header + 4);
  qToBigEndian(side, header + 8);
  qToBigEndian(crcOf({header, 17}), header + 17);
  return png;
}

QByteArray jpegThatClaims(quint16 side, bool isProgressive) {
  QByteArray jpeg = saved(grey({40, 40}, QImage::Format_RGB32), "JPEG");
  const qsizetype frame = jpeg.indexOf("\xff\xc0");
  if (isProgressive) jpeg[frame + 1] = '\xc2';  // its decoder holds the whole picture
  qToBigEndian(side, jpeg.data() + frame + 5);
  qToBigEndian(side, jpeg.data() + frame + 7);
  return jpeg;
}

QByteArray bmpThatClaims(qint32 side) {
  QByteArray bmp = saved(grey({40, 40}, QImage::Format_RGB32), "BMP");
  qToLittleEndian(side, bmp.data() + 18);
  qToLittleEndian(side, bmp.data() + 22);
  return bmp;
}

QByteArray gifOfFrames(int count, quint16 side) {
  char sides[4];
  qToLittleEndian(side, sides);
  qToLittleEndian(side, sides + 2);
  const QByteArray colours("\0\0\0\xff\xff\xff", 6);
  const QByteArray frame("\x2c\0\0\0\0\1\0\1\0\0\2\2\x4c\1\0", 15);
  return "GIF89a" + QByteArray(sides, 4) + QByteArray("\x80\0\0", 3) + colours + frame.repeated(count) + ';';
}

QByteArray iconWith(const QByteArray& png) {
  QByteArray icon("\0\0\1\0\1\0\x10\x10\0\0\1\0\x20\0", 14);
  char numbers[8];
  qToLittleEndian(quint32(png.size()), numbers);
  qToLittleEndian(quint32(22), numbers + 4);
  return icon + QByteArray(numbers, 8) + png;
}

}  // namespace

std::vector<HostilePicture> hostilePictures(const QString& ownPath) {
  const QByteArray jpeg = saved(grey({400, 300}, QImage::Format_RGB32), "JPEG");
  const QByteArray blank = saved(grey({10'000, 10'000}, QImage::Format_Mono), "PNG");
  const QByteArray svg = svgThatReads("file:///etc/passwd");
  return {{"an SVG that reads a pipe", svgThatReads(pipe())},
          {"an SVG that reads itself", svgThatReads(ownPath)},
          {"an SVG that reads a file", svg},
          {"an SVG behind a PNG's start", blank.first(8) + svg},
          {"an SVG behind a GIF's start", "GIF89a" + svg},
          {"100 megapixels in a few kilobytes", blank},
          {"the same in an icon", iconWith(blank)},
          {"a PNG that claims 100 megapixels", pngThatClaims(10'000)},
          {"a PNG that claims more than there can be", pngThatClaims(0x7fffffff)},
          {"a JPEG that claims four gigapixels", jpegThatClaims(65'500, false)},
          {"a JPEG that claims 100 megapixels", jpegThatClaims(10'000, false)},
          {"a progressive JPEG that does", jpegThatClaims(10'000, true)},
          {"a BMP that claims 900 megapixels", bmpThatClaims(30'000)},
          {"a GIF of 60,000 frames", gifOfFrames(60'000, 3'900)},
          {"a small GIF of 60,000 frames", gifOfFrames(60'000, 40)},
          {"a JPEG cut in half", jpeg.first(jpeg.size() / 2)},
          {"a PNG cut in half", blank.first(blank.size() / 2)},
          {"nothing", {}}};
}
