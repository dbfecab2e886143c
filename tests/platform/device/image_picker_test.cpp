#include "platform/device/photos/image_picker_controller.h"

#include "platform/base/delegate.h"
#include "platform/views/tree/window_stack.h"
#include "support/screen_driver.h"
#include "support/test_camera.h"
#include "support/test_photo_library.h"

#include <gtest/gtest.h>

namespace {

// Red, green and blue squares side by side.
QImage flag() {
  QImage picture = TestPhotoLibrary::plain({900, 300}, Qt::green);
  QPainter painter(&picture);
  painter.fillRect(0, 0, 300, 300, Qt::red);
  painter.fillRect(600, 0, 300, 300, Qt::blue);
  return picture;
}

struct ImagePicker : testing::Test {
  ImagePicker() {
    delegate->didFinishPickingMedia = [this](ImagePickerController&, const PickedMedia& media) {
      picked.push_back(media);
      picker->dismissViewControllerAnimated(true);
    };
    picker->pickerDelegate = delegate;
    driver.show(host);
  }
  void present() {
    host->presentViewController(picker, true);
    driver.advance(1);
  }
  void tap(const QString& text) {
    driver.tapText(text);
    driver.advance(1);
  }

  ScreenDriver driver;
  TestPhotoLibrary library;
  std::shared_ptr<ViewController> host = std::make_shared<ViewController>();
  std::shared_ptr<ImagePickerController> picker = std::make_shared<ImagePickerController>();
  std::shared_ptr<ImagePickerDelegate> delegate = std::make_shared<ImagePickerDelegate>();
  std::vector<PickedMedia> picked;
};

}  // namespace

TEST_F(ImagePicker, GivesWhatIsChosenInAnAlbumAndBeginsAnewNextTime) {
  present();
  EXPECT_TRUE(driver.shows("没有照片"));
  const QString path = library.add("旅行/旗.png", flag());
  library.addData("坏.jpg", "no picture");
  driver.advance(0.5);  // nobody clicks on what still moves
  driver.tapText("坏");
  driver.advance(0.5);
  EXPECT_TRUE(driver.shows("无法打开这张图片"));
  driver.keepPicture("picker-grid");
  tap("相簿");
  driver.advance(1);
  driver.keepPicture("picker-albums");
  tap("旅行");
  tap("旗");
  ASSERT_EQ(picked.size(), 1U);
  EXPECT_EQ(picked[0].path, path);
  EXPECT_EQ(picked[0].originalImage, flag());
  EXPECT_TRUE(picked[0].editedImage.isNull());

  library.addData("歌.mp3", "ID3");
  picker->mediaType = MediaType::kAudio;
  present();
  tap("歌");
  EXPECT_EQ(picked.back().title, "歌");
  present();
  tap("取消");
  EXPECT_FALSE(host->presentedViewController());
}

TEST_F(ImagePicker, CutsTheSquareThatTheWindowShows) {
  library.add("旗.png", flag());
  picker->allowsEditing = true;
  for (const auto& [pull, color] : {std::pair{0, Qt::green}, {300, Qt::red}, {-300, Qt::blue}}) {
    present();
    tap("旗");
    for (int i = 0; pull != 0 && i < 2; ++i) driver.drag({160 - pull / 2.0, 250}, {160 + pull / 2.0, 250}, 1);
    driver.keepPicture("picker-crop");
    tap("选取");
    ASSERT_FALSE(picked.empty());
    EXPECT_EQ(picked.back().editedImage, TestPhotoLibrary::plain({300, 300}, color)) << pull;
  }
  present();
  tap("旗");
  driver.doubleTap({160, 250});
  driver.advance(1);
  tap("选取");
  EXPECT_EQ(picked.back().editedImage.size(), QSize(150, 150));

  QImage nothing({300, 300}, QImage::Format_ARGB32);
  nothing.fill(Qt::transparent);
  library.add("签名.png", nothing);
  present();
  tap("签名");
  EXPECT_EQ(driver.pixel({160, 250}), Qt::white) << "its lines would be black";
}

TEST_F(ImagePicker, ChoosesNothingForWhoGoesBackWhileALargePhotoIsCut) {
  library.add("旗.png", flag());
  picker->allowsEditing = true;
  present();
  tap("旗");
  for (const int key : {Qt::Key_Return, Qt::Key_Escape}) {
    WindowStack::shared().key(QKeyEvent(QEvent::KeyPress, key, Qt::NoModifier));
  }
  driver.advance(1);
  EXPECT_TRUE(picked.empty());
  tap("旗");
  tap("选取");
  EXPECT_EQ(picked.size(), 1U);
}

TEST_F(ImagePicker, TakesAPictureAndLetsGoOfTheCamera) {
  const TestCamera camera;
  picker->sourceType = ImagePickerController::SourceType::kCamera;
  present();
  tap("拍照");  // before the first frame
  camera.show(TestPhotoLibrary::plain({40, 30}, Qt::red));
  driver.settle();
  driver.keepPicture("picker-camera");
  tap("拍照");
  tap("重拍");
  camera.show(flag());
  driver.settle();
  tap("拍照");
  picker->pushViewController(std::make_shared<ViewController>(), false);  // a notice has led to a chat
  driver.advance(1);
  picker->popViewControllerAnimated(true);
  driver.advance(1);
  tap("使用照片");
  ASSERT_EQ(picked.size(), 1U);
  EXPECT_EQ(picked[0].originalImage, flag());
  EXPECT_FALSE(camera.isRunning());

  present();
  camera.unplug();
  driver.settle();
  EXPECT_TRUE(driver.shows("设备不可用"));
}
