#include "platform/base/files.h"
#include "platform/base/property_list.h"
#include "platform/device/codes/qr_code.h"
#include "platform/device/photos/picture_file.h"
#include "platform/views/tree/image_view.h"
#include "support/fuzzer.h"
#include "support/project_folders.h"

#include <gtest/gtest.h>

#include <QBuffer>
#include <QLoggingCategory>
#include <QTemporaryDir>

TEST(AnyFile, IsAPropertyListThatCanBeWrittenAgainOrNone) {
  const QVariantMap values{
      {"text", "云杉 😀"},
      {"bytes", QByteArray(20, 'x')},
      {"date", QDateTime::fromSecsSinceEpoch(1'700'000'000)},
      {"list", QVariantList{1, -1, 2.5, true, QVariantMap{{"inner", QStringList{"a"}}}}}};
  const QByteArrayList sound{
      property_list::encode(values),
      "<?xml version=\"1.0\"?><plist version=\"1.0\"><dict><key>a</key><array><integer>7</integer><real>2.5"
      "</real><true/><data>eHh4</data><date>2024-03-05T14:07:09Z</date><string>&lt;云</string></array></dict>"
      "</plist>"};
  EXPECT_TRUE(property_list::decode(QByteArray(sound[0]).replace("inner", QByteArray("in\0er", 5))));
  EXPECT_EQ(
      property_list::decode(property_list::encode(QVariantMap{{"键", 1}, {"", 2}})).value().toMap().keys(),
      QStringList({"", "键"}));
  Fuzzer fuzzer;
  int understood = 0;
  for (int round = Fuzzer::rounds(4000); round > 0; --round) {
    const QByteArray bytes = fuzzer.damaged(fuzzer.oneOf(sound), {"<array>", "</array>", "<dict>", "<key/>",
                                                                  "<string/>", "<![CDATA[", "&#x", "<!--"});
    const auto value = property_list::decode(bytes);
    if (!value || !value->isValid()) continue;
    ++understood;
    ASSERT_TRUE(property_list::decode(property_list::encode(*value))) << bytes.toHex().toStdString();
  }
  EXPECT_GT(understood, 100);
}

TEST(AnyFile, IsAPictureWithinTheLimitOrNone) {
  const QImage code = picture_file::onWhite(qr_code::make("云杉", 64));
  QByteArrayList sound{
      files::read(project_folders::source() + "/resources/animations/emoticon122/aixin.gif").value()};
  for (const char* format : {"png", "jpg", "bmp"}) {
    QBuffer file;
    code.save(&file, format);
    sound.append(file.data());
  }
  const QTemporaryDir folder;
  const QString path = folder.filePath("picture");
  Fuzzer fuzzer;
  int understood = 0;
  QLoggingCategory::setFilterRules("qt.gui.imageio*=false");
  for (int round = Fuzzer::rounds(200); round > 0 && !HasFailure(); --round) {
    const QByteArray bytes = fuzzer.damaged(fuzzer.oneOf(sound));
    if (QFile file(path); file.open(QIODevice::WriteOnly)) file.write(bytes);
    const QSize size = picture_file::size(path);
    if (qint64(size.width()) * size.height() > 1'000'000 && size.width() < 20'000) continue;  // merely slow
    const QImage picture = picture_file::read(path, {80, 80});
    EXPECT_LE(std::max(picture.width(), picture.height()), 80) << bytes.toHex().toStdString();
    understood += !picture.isNull();
    qr_code::read(picture);
    if (const auto animation = AnimatedImage::decode(bytes, 1)) {
      ASSERT_FALSE(animation->frames.empty());
      for (const auto& frame : animation->frames) EXPECT_GT(frame.seconds, 0);
    }
  }
  QLoggingCategory::setFilterRules({});
  EXPECT_GT(understood, 20);
}
