// The photo browser on pictures that are there.
#include "api/accountx.h"
#include "chat/media/browser/photo_actions.h"
#include "chat/media/browser/picture_choice.h"
#include "chat/media/browser/vb_photo_browser.h"
#include "chat/media/browser/vb_zooming_scroll_view.h"
#include "platform/base/pictures.h"
#include "platform/views/bars/navigation_bar.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/editing/text_field.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window_stack.h"
#include "store/account/custom_emoticons.h"
#include "support/screen_driver.h"
#include "support/silent_drive.h"
#include "support/test_home.h"
#include "support/test_photo_library.h"
#include "ui_kit/alerts/tq_alert_view.h"
#include "utilities/files.h"
#include "utilities/images.h"

#include <gtest/gtest.h>
#include <QImageWriter>

namespace {

const QRectF kThumbnail(20, 100, 60, 60);

// Red in its upper left quarter, else blue.
QImage marked(const QSize& size) {
  QImage image = TestPhotoLibrary::plain(size, Qt::blue);
  QPainter(&image).fillRect(QRect(QPoint(), size / 2), Qt::red);
  return image;
}
bool isRed(const QColor& color) { return color.red() > 200 && color.green() < 50 && color.blue() < 50; }

class PhotoBrowser : public testing::Test {
 protected:
  PhotoBrowser() {
    phone.show(stack);
    delegate->numberOfPhotosInPhotoBrowser = [this](VBPhotoBrowser&) { return int(photos.size()); };
    delegate->photoAtIndex = [this](VBPhotoBrowser&, int index) { return photos.at(index); };
    delegate->rectInWindowWithIndex = [this](VBPhotoBrowser&, bool, int) { return thumbnail; };
    delegate->photoBrowserDidDismiss = [this](VBPhotoBrowser&) { ++dismissals; };
  }
  ~PhotoBrowser() override {
    VBPhotoBrowser::dismissAll();
    TQAlertView::dismissAllAlertview();
    phone.advance(2);
    Accountx::setCurrentAccount(std::make_shared<Accountx>());
  }

  QString nextPath() const { return home.path() + QString("/%1.png").arg(photos.size()); }
  void addFile(const QString& path) {
    photos.push_back(VBPhoto::photoWithFilePath(path));
    photos.back()->isLongPressedSupported = true;
  }
  void add(const QSize& size, QImageIOHandler::Transformation stored = {}) {
    QImageWriter writer(nextPath(), "JPEG");
    writer.setTransformation(stored);
    writer.write(marked(size));
    writer.device()->close();
    addFile(nextPath());
  }
  void open(int index, double seconds = 0.4) {
    const auto opened = VBPhotoBrowser::showWithDelegate(delegate, index);
    stack->topViewController()->addChildViewController(opened);
    browser = opened;
    phone.advance(seconds);
  }
  VBZoomingScrollView& page() {
    return *browser.lock()->pageDisplayedAtIndex(browser.lock()->currentPageIndex());
  }
  QRect pictureRect() {
    return page().photoImageView()->convert(page().photoImageView()->bounds(), nullptr).toRect();
  }
  void press(int key) {
    phone.key(key);
    phone.advance(0.5);
  }
  void choose(const QString& title) {
    phone.rightClick({160, 280});
    phone.advance(0.5);
    phone.tapText(title);
    phone.advance(0.5);
  }

  TestHome home;
  ScreenDriver phone;
  TestPhotoLibrary library;
  std::shared_ptr<NavigationController> stack =
      NavigationController::withRoot(std::make_shared<ViewController>());
  std::shared_ptr<VBPhotoBrowserDelegate> delegate = std::make_shared<VBPhotoBrowserDelegate>();
  std::vector<VBPhoto::Ptr> photos;
  std::weak_ptr<VBPhotoBrowser> browser;
  QRectF thumbnail = kThumbnail;
  int dismissals = 0;
};

TEST_F(PhotoBrowser, GrowsOutOfTheThumbnailAndFallsBackIntoIt) {
  add({1000, 500});
  open(0, 0);
  EXPECT_TRUE(isRed(phone.pixel({25, 105})));
  EXPECT_EQ(phone.pixel({85, 105}), QColor(Qt::white));
  EXPECT_TRUE(WindowStack::shared().isIgnoringTouches());
  phone.advance(0.4);
  EXPECT_EQ(pictureRect(), QRect(0, 204, 320, 160));
  EXPECT_EQ(phone.pixel({160, 10}), QColor(Qt::black));

  phone.tap({160, 280});
  while (!WindowStack::shared().isIgnoringTouches()) phone.advance(1 / 60.0);
  phone.advance(0.27);
  EXPECT_TRUE(isRed(phone.pixel({30, 110})));
  EXPECT_GT(phone.pixel({160, 280}).green(), 230);
  phone.advance(0.1);
  EXPECT_EQ(dismissals, 1);
  EXPECT_TRUE(browser.expired());
}

TEST_F(PhotoBrowser, FillsAWideWindowOutOfTheThumbnail) {
  Screen screen;
  screen.resize(1136, 568);
  add({2000, 1000});
  open(0, 0);
  EXPECT_TRUE(isRed(phone.pixel({25, 105})));
  phone.advance(0.4);
  EXPECT_EQ(pictureRect(), QRect(-408, 0, 1136, 568));
}

TEST_F(PhotoBrowser, ALargerWindowBringsThePixelsThatItCanShow) {
  Screen screen;
  screen.resize(640, 1136);
  add({1500, 3000});
  open(0);
  EXPECT_EQ(page().picture().pixels().width(), 640);
  screen.resize(1280, 2272);
  phone.picture();
  phone.advance(0.1);
  EXPECT_EQ(page().picture().pixels().width(), 1500);
}

TEST_F(PhotoBrowser, ClosedInAnyWayAtAnyMomentItGivesEverythingBack) {
  add({400, 300});
  const auto field = std::make_shared<TextField>(QRectF(0, 300, 100, 30));
  phone.window->addSubview(field);
  field->becomeFirstResponder();
  const std::function<void()> ways[] = {
      [&] { phone.key(Qt::Key_Escape); }, [&] { postNotification(kApplicationWillResignActiveNotification); },
      [&] { stack->setViewControllers({std::make_shared<ViewController>()}, false); },
      [&] {
        browser.lock()->actionButtonPressed();
        browser.lock()->dismissControllerAndOverWindow(true);
      },
      [&] {
        phone.key(Qt::Key_Escape);
        phone.advance(0.1);
        VBPhotoBrowser::dismissAll();
      }};
  const size_t windows = WindowStack::shared().windows().size();
  for (const auto& close : ways) {
    for (const double seconds : {0.0, 0.15, 0.3, 0.5}) {
      SCOPED_TRACE(testing::Message() << &close - ways << " after " << seconds);
      thumbnail = thumbnail.isEmpty() == (seconds == 0) ? QRectF() : kThumbnail;
      open(0, seconds);
      phone.type("x");
      close();
      phone.advance(0.7);
      EXPECT_TRUE(browser.expired());
      EXPECT_TRUE(phone.window->isKey());
      EXPECT_TRUE(field->isFirstResponder());
      EXPECT_FALSE(WindowStack::shared().isIgnoringTouches());
      EXPECT_EQ(WindowStack::shared().windows().size(), windows);
      EXPECT_TRUE(photos[0]->underlyingImage().isNull());
    }
  }
  EXPECT_EQ(field->text(), "");
  EXPECT_EQ(dismissals, 8) << "after the animated ones only";
}

TEST_F(PhotoBrowser, WhatIsTypedWhileItClosesIsWrittenBelow) {
  add({400, 300});
  const auto field = std::make_shared<TextField>(QRectF(0, 300, 100, 30));
  phone.window->addSubview(field);
  field->becomeFirstResponder();
  for (const QRectF& place : {kThumbnail, QRectF()}) {
    thumbnail = place;
    open(0);
    phone.key(Qt::Key_Escape);
    phone.type("r");
    phone.advance(0.1);
    phone.type("e");
    EXPECT_FALSE(browser.expired());
    phone.advance(0.5);
    EXPECT_TRUE(browser.expired());
  }
  EXPECT_EQ(field->text(), "rere");
}

TEST_F(PhotoBrowser, TurnsByHandWheelAndKeysAndKeepsOnlyTheCurrentPicture) {
  for (int i = 0; i < 7; ++i) add({400, 300});
  open(1);
  phone.drag({300, 280}, {40, 280});
  phone.advance(1);
  EXPECT_TRUE(phone.shows("3/7"));
  for (int i = 0; i < 7; ++i) EXPECT_EQ(photos[i]->underlyingImage().isNull(), i != 2) << i;

  // Past the middle and back again.
  phone.press({300, 280});
  for (const double x : {280, 200, 60, 200, 300}) {
    phone.move({x, 280});
    phone.advance(0.2);
  }
  phone.release();
  phone.advance(1);
  EXPECT_TRUE(phone.shows("3/7"));
  EXPECT_FALSE(photos[2]->underlyingImage().isNull());

  phone.key(Qt::Key_Right);
  press(Qt::Key_Right);
  EXPECT_TRUE(phone.shows("5/7"));
  phone.wheel({160, 280}, {0, -40});
  phone.advance(1);
  EXPECT_TRUE(phone.shows("6/7"));
  press(Qt::Key_End);
  press(Qt::Key_Right);
  EXPECT_TRUE(phone.shows("7/7"));
  phone.advance(3);
  EXPECT_TRUE(browser.lock()->areControlsHidden());
}

TEST_F(PhotoBrowser, EveryKindOfFileFindsItsPlace) {
  add({100, 100});
  add({6000, 300});
  add({800, 400}, QImageIOHandler::TransformationRotate90);
  files::writeAtomically(nextPath(), "no picture");
  addFile(nextPath());
  QFile::copy(pictures::animationPath("blue122/dialogue_voice_L@2x.gif"), nextPath());
  addFile(nextPath());
  photos.push_back(nullptr);
  open(0);
  for (const QRect& expected : {QRect(110, 234, 100, 100), QRect(0, 276, 320, 16), QRect(18, 0, 284, 568),
                                QRect(110, 234, 100, 100)}) {
    EXPECT_EQ(pictureRect(), expected);
    press(Qt::Key_Right);
  }
  EXPECT_TRUE(page().photoImageView()->isAnimating());
  press(Qt::Key_R);
  EXPECT_EQ(photos[4]->rotationCount, 0);
  press(Qt::Key_Right);
  EXPECT_TRUE(page().picture().isNull());
  press(Qt::Key_R);
  press(Qt::Key_Escape);
  EXPECT_EQ(dismissals, 1);
  EXPECT_TRUE(files::fileExist(photos[3]->photoPath()));
}

TEST_F(PhotoBrowser, ADrawingOnNothingStandsOnWhite) {
  QImage drawing({200, 200}, QImage::Format_ARGB32);
  drawing.fill(Qt::transparent);
  QPainter(&drawing).fillRect(0, 0, 200, 100, Qt::black);
  drawing.save(nextPath());
  addFile(nextPath());
  QFile::copy(pictures::animationPath("blue122/dialogue_voice_L@2x.gif"), nextPath());
  addFile(nextPath());
  open(0);
  EXPECT_EQ(phone.pixel({160, 230}), Qt::black);
  EXPECT_EQ(phone.pixel({160, 330}), Qt::white);
  press(Qt::Key_Right);
  ASSERT_TRUE(page().photoImageView()->isAnimating());
  EXPECT_EQ(phone.pixel(QPointF(pictureRect().topLeft()) + QPointF(2, 2)), Qt::white);
}

TEST_F(PhotoBrowser, ADoubleTapZoomsToThePointAndBringsAllPixels) {
  add({3000, 2000});
  open(0);
  EXPECT_EQ(page().picture().pixels().width(), 1280);
  phone.doubleTap({159, 283});  // just inside the red corner
  phone.advance(0.6);
  EXPECT_EQ(page().zoomScale(), 2);
  EXPECT_EQ(page().picture().pixels().width(), 3000);
  EXPECT_TRUE(isRed(phone.pixel({150, 270})));
  EXPECT_FALSE(isRed(phone.pixel({200, 270})));
  phone.doubleTap({160, 280});
  phone.advance(0.6);
  EXPECT_EQ(pictureRect(), QRect(0, 177, 320, 213));
}

TEST_F(PhotoBrowser, APictureIsSavedAsTheUserHasTurnedIt) {
  add({800, 400}, QImageIOHandler::TransformationRotate90);
  open(0);
  choose("保存到相册");
  EXPECT_TRUE(phone.shows("保存成功！"));
  EXPECT_EQ(library.pictures().at(0).pixelSize(), QSize(400, 800));
  EXPECT_TRUE(files::read(library.pictures().at(0).path) == files::read(photos[0]->photoPath()));
  phone.advance(2);

  phone.press({110, 284}, 0);
  phone.press({210, 284}, 1);
  for (int degrees = 10; degrees <= 110; degrees += 10) {
    const QPointF arm = QTransform().rotate(degrees).map(QPointF(50, 0));
    phone.move(QPointF(160, 284) - arm, 0);
    phone.move(QPointF(160, 284) + arm, 1);
  }
  phone.release(0);
  phone.release(1);
  phone.advance(1);
  EXPECT_EQ(photos[0]->rotationCount, 1);
  EXPECT_EQ(pictureRect(), QRect(0, 204, 320, 160));
  EXPECT_TRUE(isRed(phone.pixel({300, 350})));
  choose("保存到相册");
  const QImage saved = library.pictures().at(0).picture();
  EXPECT_EQ(saved.size(), QSize(800, 400));
  EXPECT_TRUE(isRed(saved.pixelColor(790, 390)));

  phone.advance(2);
  PhotoLibrary::shared().setAuthorization(PhotoAuthorization::kDenied);
  choose("保存到相册");
  EXPECT_TRUE(phone.shows("无法保存"));
  phone.advance(1);
  EXPECT_TRUE(phone.tapText("确定"));
}

TEST_F(PhotoBrowser, PagesOnWhileItTellsOfASavedPicture) {
  add({80, 40});
  add({40, 80});
  open(0);
  choose("保存到相册");
  EXPECT_TRUE(phone.shows("保存成功！"));
  press(Qt::Key_Right);
  choose("保存到相册");
  EXPECT_EQ(library.pictures().at(0).pixelSize(), QSize(40, 80));
}

TEST_F(PhotoBrowser, AnAlbumOnADriveThatIsOutOfReachHoldsNobodyUp) {
  add({80, 40});
  withSilentDrive([&] { photo_actions::savePhoto(*photos[0], 10, [] {}); });
  phone.advance(1);
  EXPECT_EQ(library.pictures().size(), 1U) << "it is saved late";
}

// It has more pixels than are ever decoded at once.
TEST_F(PhotoBrowser, ALargeScanIsSavedToo) {
  QImage sheet(7000, 5000, QImage::Format_Mono);
  sheet.fill(1);
  sheet.save(nextPath());
  addFile(nextPath());
  open(0);
  choose("保存到相册");
  EXPECT_TRUE(phone.shows("保存成功！"));
  EXPECT_EQ(library.pictures().at(0).pixelSize(), sheet.size());
}

TEST_F(PhotoBrowser, AnEmoticonIsAddedTurnedAndAFailedWriteIsNoSuccess) {
  const auto account = std::make_shared<Accountx>();
  account->setAccount("linyue@yunshan.com");
  Accountx::setCurrentAccount(account);
  add({1500, 1000});
  open(0);
  press(Qt::Key_R);
  choose("添加到表情");
  EXPECT_TRUE(phone.shows("添加成功"));
  ASSERT_EQ(custom_emoticons::all().size(), 1);
  EXPECT_EQ(images::read(custom_emoticons::all()[0].path).size(), QSize(640, 960));

  phone.advance(2);
  const QString folder = QFileInfo(custom_emoticons::all()[0].path).path();
  files::deleteFolder(folder);
  files::createFile(folder);
  choose("添加到表情");
  EXPECT_TRUE(phone.shows("添加失败"));
}

TEST_F(PhotoBrowser, TheDelegateForwardsAndDeletesDownToNothing) {
  add({40, 30});
  add({40, 30});
  int forwarded = -1;
  delegate->transmitAtIndex = [&](VBPhotoBrowser&, int index) { forwarded = index; };
  delegate->deletePhoto = [this](int index) {
    photos.erase(photos.begin() + index);
    browser.lock()->reloadData();
  };
  open(5);
  choose("转发");
  EXPECT_EQ(forwarded, 1);
  browser.lock()->isCircle = true;
  choose("删除");
  EXPECT_TRUE(phone.shows("1/1"));
  choose("删除");
  phone.rightClick({160, 280});
  phone.doubleTap({160, 280});
  press(Qt::Key_Right);
  press(Qt::Key_Escape);
  EXPECT_TRUE(browser.expired());
}

TEST_F(PhotoBrowser, FollowsAPhoneThatIsTurned) {
  add({1136, 640});
  open(0);
  orientation::setOfDevice(Orientation::kLandscapeLeft);
  phone.advance(0.5);
  EXPECT_EQ(pictureRect(), QRect(0, 0, 320, 568));
  EXPECT_TRUE(isRed(phone.pixel({310, 10})));
  press(Qt::Key_Escape);
  EXPECT_EQ(orientation::ofStatusBar, Orientation::kPortrait);
  orientation::setOfDevice(Orientation::kPortrait);
}

TEST_F(PhotoBrowser, PushedItFadesTheBarAndLeavesItAsItWas) {
  add({400, 400});
  photos[0]->caption = "年会合影，第二排左起第三位是新来的同事";
  const QColor before = stack->navigationBar()->look().background;
  stack->pushViewController(VBPhotoBrowser::withDelegate(delegate), true);
  phone.advance(1);
  phone.keepPicture("browser-pushed");
  EXPECT_TRUE(phone.shows("年会合影"));
  EXPECT_TRUE(isRed(phone.pixel({5, 126}))) << "in the middle of the whole screen";
  phone.advance(3);
  EXPECT_EQ(phone.pixel({160, 40}), QColor(Qt::black));
  EXPECT_TRUE(StatusBar::shared().isHidden());
  phone.tap({290, 42});
  phone.advance(1);
  EXPECT_EQ(stack->navigationBar()->alpha(), 1) << "a click where its button was brings it back";
  phone.advance(3);
  press(Qt::Key_Escape);
  EXPECT_EQ(stack->navigationBar()->alpha(), 1);
  EXPECT_EQ(stack->navigationBar()->look().background, before);
  EXPECT_FALSE(StatusBar::shared().isHidden());
}

TEST_F(PhotoBrowser, ReturnConfirmsAChoiceThatWasLookedAtForLong) {
  library.add("湖.png", TestPhotoLibrary::plain({400, 300}, Qt::blue));
  QImage chosen;
  picture_choice::present(*stack, false, [&](const QImage& picture, const QString&) { chosen = picture; });
  phone.advance(1);
  phone.tap({40, 100});
  phone.advance(5);
  ASSERT_TRUE(StatusBar::shared().isHidden());
  press(Qt::Key_Return);
  EXPECT_EQ(chosen.size(), QSize(400, 300));
}

TEST_F(PhotoBrowser, ShortOfMemoryItKeepsOnlyThePictureInView) {
  for (int i = 0; i < 3; ++i) add({400, 300});
  open(1);
  phone.press({300, 280});
  for (const double x : {280, 220, 280, 300}) {
    phone.move({x, 280});
    phone.advance(0.2);
  }
  phone.release();
  phone.advance(1);
  ASSERT_FALSE(photos[2]->underlyingImage().isNull()) << "it has been looked at";
  postNotification(kApplicationDidReceiveMemoryWarningNotification);
  EXPECT_TRUE(photos[2]->underlyingImage().isNull());
  EXPECT_FALSE(photos[1]->underlyingImage().isNull());
  press(Qt::Key_Right);
  EXPECT_TRUE(isRed(phone.pixel({40, 200})));
}

TEST_F(PhotoBrowser, TheLettersOfARecordedScreenStaySharpWhileItMoves) {
  // A screen of 2000 x 1000, and 40 frames that each add one blue pixel to a line.
  QByteArray gif = QByteArray::fromHex("474946383961 d007 e803 f00000 ff0000 0000ff");
  for (char x = 0; x < 40; ++x) {
    gif += QByteArray::fromHex("21f90404140000 00 2c") + x +
           QByteArray::fromHex("00 0a00 0100 0100 00 02 024c01 00");
  }
  ASSERT_TRUE(files::writeAtomically(nextPath(), gif + ';'));
  const auto enlarged = std::make_shared<ImageView>(QRectF(0, 0, 20000, 10000));
  enlarged->setAnimation(ShownPicture::read(nextPath()).animation());
  phone.show(enlarged);
  phone.advance(0.5);
  for (int x = 0; x < 5; ++x)
    EXPECT_EQ(phone.pixel({10.0 * x + 5, 105}).blue() > 200, x < 3) << x << " in the third frame";
}

TEST_F(PhotoBrowser, AnAnimationThatIsTooLargeToHoldIsNoSmallerPicture) {
  // 2000 x 1000, and 16 frames whose pixel moves from one corner to the other.
  const QByteArray frames = QByteArray::fromHex(
      "21f90408140000 00 2c 0000 0000 0100 0100 00 02 024c01 00"
      "21f90408140000 00 2c cf07 e703 0100 0100 00 02 024c01 00");
  const QByteArray head = QByteArray::fromHex("474946383961 d007 e803 f00000 ff0000 0000ff");
  ASSERT_TRUE(files::writeAtomically(nextPath(), head + frames.repeated(8) + ';'));
  addFile(nextPath());
  open(0);
  ASSERT_TRUE(page().photoImageView()->isAnimating());
  EXPECT_EQ(page().picture().size(), QSizeF(2000, 1000));
}

}  // namespace
