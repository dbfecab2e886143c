#include "store/account/custom_emoticons.h"

#include "store/account_test.h"
#include "utilities/files.h"

#include <QFileInfo>
#include <QImage>
#include <QTemporaryDir>

namespace {

class CustomEmoticons : public AccountTest {
 protected:
  QString picture(const QSize& size) {
    QImage image(size, QImage::Format_RGB32);
    image.fill(Qt::red);
    const QString path = folder.filePath("picture.png");
    EXPECT_TRUE(image.save(path));
    return path;
  }
  QTemporaryDir folder;
};

}  // namespace

TEST_F(CustomEmoticons, AreKeptSmallAndNewestFirst) {
  using namespace custom_emoticons;
  const QString gif = ":/animations/emoticon122/ku.gif";
  EXPECT_EQ(add(picture({3000, 1000})), Added::kYes);
  EXPECT_EQ(add(picture({20, 30})), Added::kYes);  // within the same second
  clock.advance(5);
  EXPECT_EQ(add(gif), Added::kYes);
  EXPECT_EQ(add(folder.filePath("missing.png")), Added::kFailed);

  const auto items = all();
  ASSERT_EQ(items.size(), 3);
  EXPECT_TRUE(items[0].path.endsWith(".gif"));
  EXPECT_EQ(files::read(items[0].path), files::read(gif));
  EXPECT_EQ(QImage(items[1].path).size(), QSize(20, 30));
  EXPECT_EQ(QImage(items[2].path).size(), QSize(960, 320));
  EXPECT_LE(QImage(items[2].thumbPath).width(), 200);
  EXPECT_NE(items[2].thumbPath, items[2].path);
}

TEST_F(CustomEmoticons, AreRefusedWhenThereAreTooMany) {
  using namespace custom_emoticons;
  const QString path = picture({9, 9});
  for (int i = 0; i < kMost; ++i) ASSERT_EQ(add(path), Added::kYes);
  EXPECT_EQ(add(path), Added::kFull);
  EXPECT_EQ(all().size(), kMost);
}
