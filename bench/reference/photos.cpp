#include "reference/photos.h"

#include "harness/bar.h"

#include <QImageReader>
#include <random>

void plain::writePhoto(const QString& path, int seed) {
  QImage image(4032, 3024, QImage::Format_RGB32);
  std::minstd_rand grain(unsigned(seed) + 1);
  for (int y = 0; y < image.height(); ++y) {
    auto* line = reinterpret_cast<QRgb*>(image.scanLine(y));
    for (int x = 0; x < image.width(); ++x) {
      const int noise = int(grain() % 16);
      line[x] = qRgb((x / 17 + seed * 40) % 240 + noise, y / 13 + noise, (x + y) / 30 + noise);
    }
  }
  if (!image.save(path, "JPEG", 90)) fail("the photo can't be written");
}

QImage plain::readScaled(const QString& path, int longerSide) {
  QImageReader reader(path);
  reader.setAutoTransform(true);
  reader.setScaledSize(reader.size().scaled(longerSide, longerSide, Qt::KeepAspectRatio));
  return reader.read();
}

void plain::writePictureAndThumbnail(const QString& photo, const QString& picture, const QString& thumbnail) {
  const QImage large = readScaled(photo, 960);
  const QImage small = large.scaled(200, 200, Qt::KeepAspectRatio, Qt::SmoothTransformation);
  if (!large.save(picture, "JPEG", 75) || !small.save(thumbnail, "JPEG", 75))
    fail("a picture can't be written");
}
