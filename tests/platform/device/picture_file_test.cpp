#include "platform/device/photos/picture_file.h"

#include "platform/base/files.h"
#include "platform/base/picture_reader.h"
#include "platform/views/tree/image_view.h"
#include "support/hostile_pictures.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <QBuffer>
#include <QColorSpace>
#include <QPainter>
#include <QTemporaryDir>

namespace {

// In megabytes.
long mostMemoryYet() {
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  return usage.ru_maxrss / 1024;
}

#if __has_feature(address_sanitizer) || __has_feature(thread_sanitizer)
constexpr bool kKeepsFreedMemory = true;
#else
constexpr bool kKeepsFreedMemory = false;
#endif

}  // namespace

TEST(PictureFile, TakesOnlyPicturesWhateverTheyAreCalled) {
  QImage red(30, 20, QImage::Format_RGB32);
  red.fill(Qt::red);
  const QTemporaryDir folder;
  for (const char* format : {"jpeg", "png", "bmp", "webp", "tiff", "ico"}) {
    QBuffer file;
    ASSERT_TRUE(red.save(&file, format)) << format;
    const QString path = folder.filePath("picture.svg");
    ASSERT_TRUE(files::writeAtomically(path, file.data()));
    EXPECT_EQ(PictureReader(path).format(), format);
    EXPECT_EQ(picture_file::size(path), red.size()) << format;
    EXPECT_EQ(picture_file::read(path, {15, 15}).size(), QSize(15, 10)) << format;
    EXPECT_GT(qRed(picture_file::decode(file.data()).pixel(5, 5)), 200) << format;
  }
  QBuffer other;
  ASSERT_TRUE(red.save(&other, "ppm"));
  EXPECT_TRUE(picture_file::decode(other.data()).isNull());
}

TEST(PictureFile, AFaxIsAsHighAsItsPaper) {
  constexpr int kUsual = 8031, kCoarse = 3858;  // dots in a metre
  const struct {
    int across, down;
    QSize size;
  } cases[] = {{kUsual, kCoarse, {200, 416}}, {kCoarse, kUsual, {416, 200}}, {kUsual, 7717, {200, 200}}};
  for (const auto& [across, down, size] : cases) {
    QImage fax(200, 200, QImage::Format_Mono);
    fax.fill(1);
    fax.setDotsPerMeterX(across);
    fax.setDotsPerMeterY(down);
    QBuffer file;
    ASSERT_TRUE(fax.save(&file, "tiff"));
    PictureReader reader(file.data());
    EXPECT_EQ(reader.size(), size);
    EXPECT_EQ(reader.read().size(), size);
    reader.turnTo(0);
    EXPECT_EQ(reader.size(), size);
    reader.setScaledSize(size / 2);
    EXPECT_EQ(reader.read().size(), size / 2);
  }
}

TEST(PictureFile, HostileOnesCostLittle) {
  const QTemporaryDir folder;
  const QString path = folder.filePath("1017.png");
  const auto pictures = hostilePictures(path);
  for (const auto& [name, bytes] : pictures) {
    SCOPED_TRACE(name);
    const long before = mostMemoryYet();
    ASSERT_TRUE(files::writeAtomically(path, bytes));
    picture_file::size(path);
    for (const QSizeF& limit : {QSizeF(80, 80), QSizeF()}) {
      const QImage picture = picture_file::read(path, limit);
      EXPECT_LE(picture.width(), limit.isEmpty() ? 4000 : 80);
      EXPECT_EQ(picture.isNull(), picture_file::decode(bytes, limit).isNull());
      if (QByteArrayView(name).startsWith("an SVG")) EXPECT_TRUE(picture.isNull());
    }
    if (const auto animation = AnimatedImage::decode(bytes, 1)) EXPECT_LE(animation->frames.size(), 2000u);
    if (!kKeepsFreedMemory) EXPECT_LT(mostMemoryYet() - before, 100);
  }
}

TEST(PictureFile, WhatIsHalfTransparentKeepsThatAndItsColourInASmallerOne) {
  for (const auto format : {QImage::Format_ARGB32, QImage::Format_RGBA64}) {
    QImage logo(300, 200, format);
    logo.fill(QColor(255, 0, 0, 128));
    QBuffer file;
    ASSERT_TRUE(logo.save(&file, "png"));
    const QImage whole = picture_file::decode(file.data());
    for (const QImage& small : {picture_file::decode(file.data(), {100, 100}),
                                whole.scaled(100, 100, Qt::KeepAspectRatio, Qt::SmoothTransformation)}) {
      EXPECT_NEAR(small.pixelColor(50, 30).alpha(), 128, 2) << format;
    }

    QImage letters(300, 200, format);
    letters.fill(Qt::transparent);
    for (int x = 0; x < 300; x += 2) letters.setPixelColor(x, 100, Qt::white);
    QBuffer drawing;
    ASSERT_TRUE(letters.save(&drawing, "png"));
    const QImage thin = picture_file::onWhite(picture_file::decode(drawing.data(), {100, 100}));
    EXPECT_GT(thin.pixelColor(50, 33).lightness(), 250) << "white has no grey edges";
  }
}

TEST(PictureFile, ADrawingIsSeenOnThePaperThatItGets) {
  const struct {
    QColor logo, dot;
    bool isOnWhite;
  } cases[] = {{Qt::white, Qt::white, false},
               {Qt::white, Qt::black, true},
               {Qt::black, Qt::black, true},
               {Qt::transparent, Qt::transparent, true}};
  for (const auto format : {QImage::Format_ARGB32_Premultiplied, QImage::Format_RGBA64}) {
    for (const auto& [logo, dot, isOnWhite] : cases) {
      QImage drawing(30, 20, format);
      drawing.fill(Qt::transparent);
      QPainter painter(&drawing);
      painter.fillRect(10, 5, 10, 10, logo);
      painter.fillRect(14, 9, 2, 2, dot);
      painter.end();
      const QImage seen = picture_file::onPaper(drawing);
      EXPECT_EQ(seen.pixelColor(0, 0) == Qt::white, isOnWhite) << logo.name().toStdString();
      if (logo.alpha() > 0) EXPECT_EQ(seen.pixelColor(11, 6), logo);
    }
  }
}

TEST(PictureFile, OneWithFewColoursIsShrunkToThoseBetweenThem) {
  // A page at 600 dots an inch, which has far fewer bytes than a photo, and a screenshot of few colours.
  QImage page(4960, 7016, QImage::Format_Mono), screenshot(1200, 800, QImage::Format_Indexed8);
  for (QImage* picture : {&page, &screenshot}) {
    const int red = picture == &page ? 0 : 255;
    picture->setColorTable({qRgb(red, 0, 0), qRgb(255, 255, 255)});
    const auto stripes =
        picture == &page ? QByteArray(page.bytesPerLine(), 0x55) : QByteArray("\0\1", 2).repeated(600);
    for (int y = 0; y < picture->height(); ++y) std::ranges::copy(stripes, picture->scanLine(y));
    for (const char* format : {"png", "tiff", "bmp"}) {
      SCOPED_TRACE(testing::Message() << format << ' ' << picture->height());
      QBuffer file;
      ASSERT_TRUE(picture->save(&file, format));
      const QImage shrunk = picture_file::decode(file.data(), {300, 300});
      ASSERT_EQ(std::max(shrunk.width(), shrunk.height()), 300);
      for (int y = 0; y < shrunk.height(); y += 7) {
        const QColor colour = shrunk.pixelColor(y % shrunk.width(), y);
        ASSERT_NEAR(colour.red(), (red + 255) / 2, 12) << y;
        ASSERT_NEAR(colour.blue(), 128, 12) << y;
      }
    }
  }
}

TEST(PictureFile, OnesInTheWiderColoursOfPhonesAndCamerasDontLookPale) {
  QImage leaf(60, 60, QImage::Format_RGB32);
  leaf.fill(QColor(0, 170, 60));
  leaf.setColorSpace(QColorSpace::SRgb);
  for (const auto colours : {QColorSpace::DisplayP3, QColorSpace::AdobeRgb, QColorSpace::ProPhotoRgb}) {
    const QImage photo = leaf.convertedToColorSpace(colours);
    for (const QImage& picture : {photo, photo.convertToFormat(QImage::Format_Indexed8)}) {
      for (const char* format : {"jpeg", "png", "webp", "tiff"}) {
        SCOPED_TRACE(testing::Message() << colours << ' ' << picture.format() << ' ' << format);
        QBuffer file;
        ASSERT_TRUE(picture.save(&file, format));
        const QColor shown = picture_file::decode(file.data(), {30, 30}).pixelColor(15, 15);
        EXPECT_LT(shown.red(), 20);
        EXPECT_NEAR(shown.green(), 170, 10);
        EXPECT_NEAR(shown.blue(), 60, 10);
      }
    }
  }
}

// Far fewer bytes than a photo of that size has, yet all that a large drawing needs.
TEST(PictureFile, ADiagramOnALargeSheetIsShown) {
  for (const QImage::Format format : {QImage::Format_RGB32, QImage::Format_Indexed8}) {
    QImage sheet(7000, 2000, format);
    if (format == QImage::Format_Indexed8) sheet.setColorTable({qRgb(255, 255, 255), qRgb(0, 0, 255)});
    sheet.fill(format == QImage::Format_Indexed8 ? 0 : 0xffffffff);
    for (int y = 0; y < 1000; ++y) {
      uchar* const line = sheet.scanLine(y);
      std::fill_n(line, sheet.bytesPerLine() / 2, format == QImage::Format_Indexed8 ? 1 : 0);
    }
    QBuffer file;
    ASSERT_TRUE(sheet.save(&file, "PNG"));
    const QImage shrunk = picture_file::decode(file.data(), {700, 200});
    ASSERT_EQ(shrunk.size(), QSize(700, 200)) << format << ' ' << file.size();
    EXPECT_LT(qRed(shrunk.pixel(100, 50)), 50);
    EXPECT_GT(qRed(shrunk.pixel(600, 150)), 200);
  }
  QImage plan(9933, 14043, QImage::Format_Mono);  // the largest usual one at 300 dots an inch
  plan.fill(1);
  QBuffer scan;
  ASSERT_TRUE(plan.save(&scan, "TIFF"));
  EXPECT_EQ(picture_file::decode(scan.data(), {300, 300}).height(), 300);
}
