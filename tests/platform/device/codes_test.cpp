#include "platform/base/files.h"
#include "platform/base/manual_clock.h"
#include "platform/device/camera/camera_view.h"
#include "platform/device/codes/qr_code.h"
#include "platform/device/counterparts.h"
#include "platform/device/film/film_module.h"
#include "platform/device/modules.h"
#include "platform/device/photos/picture_file.h"
#include "support/test_camera.h"

TEST(QrCode, OthersReadOursAndWeReadTheirs) {
  const QTemporaryDir folder;
  const QString path = folder.filePath("code.png");
  for (const QString& text : {QString("1"), QString("http://example.com/reg/qr.php?a=陈默@云杉&b=😀"),
                              QString("长").repeated(100)}) {
    const QImage ours = qr_code::make(text);
    EXPECT_EQ(qr_code::read(ours), text);
    picture_file::onWhite(ours).save(path);
    EXPECT_EQ(outputOf("zbarimg", {"-q", "--nodbus", "--raw", "--oneshot", "-Sbinary", path}), text.toUtf8());
    outputOf("qrencode", {"-8", "-l", "H", "-o", path, text});
    EXPECT_EQ(qr_code::read(QImage(path)), text);
  }
  const QImage smallest = qr_code::make("1", 270);  // 21 modules and the margins
  EXPECT_EQ(smallest.pixel(29, 29), qRgba(0, 0, 0, 0));
  EXPECT_EQ(smallest.pixel(30, 30), qRgb(0, 0, 0));
  EXPECT_TRUE(qr_code::make("").isNull() && qr_code::make(QString(1274, 'x')).isNull());
  EXPECT_EQ(qr_code::read(smallest.copy(0, 0, 100, 1)), std::nullopt);
}

TEST(QrCode, PhotosOfScreensLightCodesAndLabelsOfAChineseDesktopAreRead) {
  QImage screen = picture_file::onWhite(qr_code::make("屏幕", 1200));
  for (int y = 0; y < screen.height(); ++y) {
    for (int x = 0; x < screen.width(); ++x) {
      if (x % 4 == 0 || y % 4 == 0) screen.setPixel(x, y, qRgb(40, 40, 40));  // between its dots
    }
  }
  EXPECT_EQ(qr_code::read(screen), "屏幕");

  QImage light = picture_file::onWhite(qr_code::make("夜间"));
  light.invertPixels();
  EXPECT_EQ(qr_code::read(light), "夜间");

  const QTemporaryDir folder;
  const QString text = folder.filePath("text"), label = folder.filePath("label.png");
  files::writeAtomically(text, "A-1 \xbb\xe1\xd2\xe9\xca\xd2");
  outputOf("qrencode", {"-8", "-r", text, "-o", label});
  EXPECT_EQ(qr_code::read(QImage(label)), "A-1 会议室");
}

// As when it was pulled out a moment after it had been found.
TEST(Camera, TheMachinesOwnFailsWhenThereIsNone) {
  auto* const module = modules::get<FilmModule>();
  ASSERT_TRUE(module);
  if (module->hasCamera()) GTEST_SKIP() << "this machine has one, and a test doesn't switch it on";
  const auto hasFailed = std::make_shared<std::atomic<bool>>(false);
  const auto camera = module->openCamera(
      {[](const QImage& frame) { EXPECT_TRUE(frame.isNull()); }, [hasFailed] { *hasFailed = true; }});
  ASSERT_TRUE(camera);
  EXPECT_FALSE(camera->hasTorch());
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return hasFailed->load(); }));
}

TEST(Camera, NoCodeIsToldAfterTheViewHasStopped) {
  const TestCamera camera;
  CameraView view;
  QStringList codes;
  view.didReadCode = [&](const QString& text) { codes += text; };
  view.start();
  view.camera().setTorch(true);
  EXPECT_TRUE(camera.isTorchOn());
  camera.show(qr_code::make("一"));
  ManualClock::settle();
  camera.show(qr_code::make("二"));
  runOnMain([&] { view.stop(); });  // the search has begun by then
  ManualClock::settle();
  EXPECT_EQ(codes, QStringList{"一"});
  EXPECT_FALSE(camera.isRunning() || camera.isTorchOn());
}

TEST(Camera, AFolderStandsInAndWithoutOneItFailsOnce) {
  if (Camera::isAvailable()) GTEST_SKIP() << "This machine has a camera.";
  ManualClock clock;
  CameraView view;
  QStringList events;
  view.didFail = [&] { events += "failed"; };
  view.didReadCode = [&](const QString& text) {
    events += text;
    view.stop();
  };
  view.start();
  clock.advance(5);

  const QTemporaryDir folder;
  qr_code::make("一").save(folder.filePath("1.png"));
  qr_code::make("二").save(folder.filePath("2.png"));
  const SiteSettingsOverride site(kCameraFolder, folder.path());
  EXPECT_TRUE(Camera::isAvailable());
  for (int run = 0; run < 3; ++run) {
    view.start();
    clock.advance(5);
  }
  EXPECT_EQ(events, (QStringList{"failed", "一", "二", "一"}));
}
