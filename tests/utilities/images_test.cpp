#include "utilities/images.h"

#include "utilities/files.h"
#include "utilities/object_cache.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QImageReader>
#include <QImageWriter>
#include <QPainter>
#include <QTemporaryDir>

namespace {

// Left half red, right half blue.
QImage flag(int width, int height) {
  QImage image(width, height, QImage::Format_RGB32);
  image.fill(Qt::red);
  QPainter(&image).fillRect(width / 2, 0, width - width / 2, height, Qt::blue);
  return image;
}

QImage noise(int side) {
  QImage image(side, side, QImage::Format_RGB32);
  quint32 seed = 1;
  for (int i = 0; i < side * side; ++i)
    image.setPixel(i % side, i / side, seed = seed * 1664525 + 1013904223);
  return image;
}

bool isRed(const QImage& image, int x, int y) {
  return qRed(image.pixel(x, y)) > 200 && qBlue(image.pixel(x, y)) < 60;
}

}  // namespace

TEST(Images, FitALimitInProportionAndNeverGrow) {
  struct Case {
    QSize size;
    QSizeF limit;
    QSize fitted;
  };
  const Case cases[] = {
      {{400, 200}, {100, 100}, {100, 50}},  {{200, 400}, {100, 100}, {50, 100}},
      {{400, 300}, {200, 100}, {133, 100}}, {{50, 20}, {100, 100}, {50, 20}},
      {{50, 20}, {0, 100}, {50, 20}},       {{4000, 1}, {100, 100}, {100, 1}},
  };
  for (const Case& c : cases) {
    EXPECT_EQ(images::thumbnailWithImageWithoutScale(flag(c.size.width(), c.size.height()), c.limit).size(),
              c.fitted);
  }
  EXPECT_TRUE(images::thumbnailWithImageWithoutScale({}, {10, 10}).isNull());
  const QImage large = images::resizeImageWithSize(flag(10, 10), {20.5, 30.9}, 0);
  EXPECT_EQ(large.size(), QSize(41, 61));
  EXPECT_EQ(large.devicePixelRatio(), 2);
}

TEST(Images, TurnClockwiseAndDrawOverEachOther) {
  const QImage turned = images::rotateInRadians(flag(40, 20), M_PI / 2);
  EXPECT_EQ(turned.size(), QSize(20, 40));
  EXPECT_TRUE(isRed(turned, 10, 5));
  EXPECT_FALSE(isRed(turned, 10, 35));
  const QImage both = images::addImage(flag(40, 20), flag(4, 4), {30, 10});
  EXPECT_EQ(both.size(), QSize(40, 20));
  EXPECT_TRUE(isRed(both, 31, 11));
  EXPECT_FALSE(isRed(both, 33, 11));
}

TEST(Images, LowerTheQualityUntilTheDataFits) {
  const QImage image = noise(200);
  const qint64 best = images::jpegData(image, 10000000).size();
  const qint64 worst = images::jpegData(image, 1).size();
  EXPECT_LT(worst, best / 4);
  const qint64 limit = (best + worst) / 2;
  EXPECT_LE(images::jpegData(image, limit).size(), limit);
  EXPECT_GT(images::jpegData(image, limit).size(), worst);
  QImage clear(10, 10, QImage::Format_ARGB32);
  clear.fill(Qt::transparent);
  EXPECT_EQ(QImage::fromData(images::jpegData(clear)).pixel(5, 5), qRgb(255, 255, 255));

  QTemporaryDir folder;
  EXPECT_FALSE(images::saveToPath(image, folder.filePath("a.png"), limit).isNull());
  EXPECT_EQ(QImageReader::imageFormat(folder.filePath("a.png")), "jpeg");
  EXPECT_TRUE(images::saveToPath(image, folder.filePath("missing/a.jpg")).isNull());
}

TEST(Images, AreReadTheRightWayUpAndNotLargerThanAsked) {
  QTemporaryDir folder;
  const QString path = folder.filePath("photo.jpg");
  QImageWriter writer(path, "jpeg");
  writer.setTransformation(QImageIOHandler::TransformationRotate90);
  ASSERT_TRUE(writer.write(flag(400, 200)));
  EXPECT_EQ(images::read(path).size(), QSize(200, 400));
  const QImage small = images::read(path, 100);
  EXPECT_EQ(small.size(), QSize(50, 100));
  EXPECT_TRUE(isRed(small, 25, 10));
  EXPECT_FALSE(isRed(small, 25, 90));
  EXPECT_TRUE(images::read(folder.filePath("missing")).isNull());
}

TEST(ImageCache, KeepsScaledPicturesInMemoryAndOnDisk) {
  const QString path = "photo.png";
  ASSERT_TRUE(flag(400, 200).save(files::fullPathOfFile(path), "PNG"));
  EXPECT_EQ(images::cacheImageAndWaitWithIdentifier(path, {100, 100}).size(), QSize(100, 50));
  QDir copies(images::cacheImageDirectory());
  ASSERT_EQ(copies.entryList(QDir::Files).size(), 1);
  const QString copy = copies.filePath(copies.entryList(QDir::Files).first());
  EXPECT_EQ(QImageReader::imageFormat(copy), "jpeg");
  EXPECT_EQ(images::cacheImagePathAndWaitWithIdentifier(files::fullPathOfFile(path), {100, 100}), copy);

  // From the disk when memory has been emptied, and anew when the copy is damaged or the folder gone.
  ObjectCache::shared().removeAllObjects();
  ASSERT_TRUE(flag(30, 30).save(copy, "PNG"));
  EXPECT_EQ(images::cacheImageAndWaitWithIdentifier(path, {100, 100}).size(), QSize(30, 30));
  ObjectCache::shared().removeAllObjects();
  ASSERT_TRUE(files::writeAtomically(copy, "damaged"));
  EXPECT_EQ(images::cacheImageAndWaitWithIdentifier(path, {100, 100}).size(), QSize(100, 50));
  ObjectCache::shared().removeAllObjects();
  ASSERT_TRUE(files::deleteFolder(images::cacheImageDirectory()));
  EXPECT_EQ(images::cacheImageAndWaitWithIdentifier(path, {}).size(), QSize(400, 200));
  EXPECT_FALSE(files::fileExist(copies.path())) << "the natural size needs no copy";
  EXPECT_EQ(images::cacheImagePathAndWaitWithIdentifier(path, {100, 100}), copy);

  // A file that has changed in place.
  ASSERT_TRUE(flag(80, 80).save(files::fullPathOfFile(path), "PNG"));
  QFile file(files::fullPathOfFile(path));
  ASSERT_TRUE(file.open(QIODevice::ReadWrite));
  ASSERT_TRUE(file.setFileTime(QDateTime::currentDateTime().addSecs(5), QFileDevice::FileModificationTime));
  file.close();
  EXPECT_EQ(images::cacheImageAndWaitWithIdentifier(path, {100, 100}).size(), QSize(80, 80));
  EXPECT_EQ(*files::read(images::cacheImagePathAndWaitWithIdentifier(path, {100, 100})),
            *files::read(file.fileName()));

  // Pages show the copies, but none of this kind.
  ASSERT_TRUE(flag(80, 80).save(files::fullPathOfFile("scan.tiff"), "TIFF"));
  EXPECT_EQ(QImageReader::imageFormat(images::cacheImagePathAndWaitWithIdentifier("scan.tiff", {100, 100})),
            "jpeg");

  ASSERT_TRUE(files::createFile("text.txt", "no picture"));
  EXPECT_TRUE(images::cacheImageAndWaitWithIdentifier("text.txt", {100, 100}).isNull());
  EXPECT_TRUE(images::cacheImagePathAndWaitWithIdentifier("text.txt", {100, 100}).isNull());
  EXPECT_TRUE(images::cacheImageAndWaitWithIdentifier("missing", {}).isNull());
}
