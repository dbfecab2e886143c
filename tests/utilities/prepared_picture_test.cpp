#include "utilities/prepared_picture.h"

#include "support/print_qt.h"
#include "support/test_home.h"
#include "utilities/files.h"
#include "utilities/images.h"

#include <gtest/gtest.h>
#include <QRandomGenerator>

TEST(PreparedPicture, ComesWithinItsSidesAndIsNeverEnlarged) {
  const struct {
    QSize from, picture, thumbnail;
  } cases[] = {{{3000, 2000}, {960, 640}, {200, 133}}, {{600, 800}, {600, 800}, {150, 200}},
               {{1080, 2400}, {432, 960}, {90, 200}},  {{1080, 16000}, {400, 5926}, {13, 200}},
               {{20000, 4}, {16000, 3}, {200, 1}},     {{200, 10}, {200, 10}, {200, 10}}};
  for (const auto& [from, picture, thumbnail] : cases) {
    QImage clear(from, QImage::Format_ARGB32_Premultiplied);
    clear.fill(Qt::transparent);
    clear.setDevicePixelRatio(2);
    const auto prepared = PreparedPicture::of(clear);
    EXPECT_EQ(prepared.size, picture);
    EXPECT_EQ(QImage::fromData(prepared.data).size(), picture);
    EXPECT_EQ(QImage::fromData(prepared.thumbnail).size(), thumbnail);
    EXPECT_EQ(QImage::fromData(prepared.data).pixel(0, 0), qRgb(255, 255, 255));
  }
  EXPECT_TRUE(PreparedPicture::of({}).isNull());
}

TEST(PreparedPicture, NoiseMeetsTheBudgetAndAFailedWriteLeavesNothing) {
  const TestHome home;
  QImage noise(960, 960, QImage::Format_RGB32);
  QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(noise.bits()), 960 * 960);
  const auto prepared = PreparedPicture::of(noise);
  EXPECT_LE(prepared.data.size(), 409600);
  EXPECT_GT(prepared.data.size(), 300000);  // no worse than it has to be

  ASSERT_TRUE(prepared.write("image/a.png", "thumb/a.png"));
  EXPECT_EQ(images::read("thumb/a.png").size(), QSize(200, 200));
  EXPECT_FALSE(prepared.write("image/b.png", "thumb/a.png/b.png"));
  EXPECT_FALSE(files::fileExist("image/b.png"));
}
