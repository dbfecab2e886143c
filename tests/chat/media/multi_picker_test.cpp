// The multi-photo picker with its preview.
#include "chat/media/pickers/multi/kp_image_picker_controller.h"
#include "chat/media/pickers/multi/kpipc_photo_browser.h"
#include "platform/base/log.h"
#include "platform/views/controls/button.h"
#include "platform/views/tree/application_notices.h"
#include "support/screen_driver.h"
#include "support/test_photo_library.h"

#include <gtest/gtest.h>

namespace {

using Picker = KPImagePickerController;

class MultiPicker : public testing::Test {
 protected:
  MultiPicker() { phone.show(host); }

  void fill(int count) {
    for (int i = 0; i < count; ++i) {
      library.add(QString("p%1.png").arg(char('a' + i)),
                  TestPhotoLibrary::plain({96, 64}, QColor::fromHsv(i * 25, 150, 220)));
    }
  }
  void present(Picker::PickMode mode, int limit = 9) {
    picker = Picker::withBlocks([this](auto error) { failures.append(error ? int(*error) : 0); },
                                [this](const std::vector<PhotoAsset>& assets, bool original) {
                                  for (const PhotoAsset& asset : assets) handed.append(asset.title());
                                  isOriginal = original;
                                },
                                limit);
    picker->pickMode = mode;
    host->presentViewController(picker, false);
    phone.advance(0.1);
  }
  void tap(const QString& text) {
    phone.tapText(text);
    phone.advance(0.6);
  }
  void tapCorner(const QString& name) {
    phone.tap(phone.viewShowing(name)->convert(QPointF(60, 15), nullptr));
    phone.advance(0.6);
  }
  KPIPCPhotoBrowser& preview() { return dynamic_cast<KPIPCPhotoBrowser&>(*picker->topViewController()); }

  ScreenDriver phone;
  TestPhotoLibrary library;
  std::shared_ptr<ViewController> host = std::make_shared<ViewController>();
  std::shared_ptr<Picker> picker;
  QList<int> failures;
  QStringList handed;
  bool isOriginal = false;
};

TEST_F(MultiPicker, TheTitleCountsAndDoneHandsOverInTheOrderOfTheTaps) {
  fill(13);
  library.add("旅行/湖.png", TestPhotoLibrary::plain({40, 60}, Qt::blue));
  present(Picker::kPickAndDone, 3);
  phone.keepPicture("multi-albums");
  EXPECT_TRUE(phone.shows("14"));
  tap("相机胶卷");
  tap("完成");
  EXPECT_TRUE(handed.isEmpty());
  for (const char* name : {"pk", "pa", "pc", "pd", "pa"}) tap(name);
  EXPECT_TRUE(phone.shows("相机胶卷(2/3)"));
  library.add("new.png", TestPhotoLibrary::plain({40, 60}, Qt::red));
  tap("pb");
  phone.keepPicture("multi-choose");
  phone.key(Qt::Key_Return);
  phone.key(Qt::Key_Return);
  phone.settle();
  EXPECT_EQ(handed, QStringList({"pk", "pc", "pb"}));
  EXPECT_TRUE(failures.isEmpty());
}

TEST_F(MultiPicker, KeysLeadToEveryPhoto) {
  fill(6);
  present(Picker::kPickAndDone);
  tap("相机胶卷");
  for (const int key :
       {Qt::Key_Home, Qt::Key_Return, Qt::Key_Right, Qt::Key_Right, Qt::Key_Right, Qt::Key_Return,
        Qt::Key_Down, Qt::Key_Return, Qt::Key_Left, Qt::Key_Left, Qt::Key_Left, Qt::Key_Space})
    phone.key(key);
  EXPECT_TRUE(phone.shows("相机胶卷(4/9)"));
  tap("完成");
  EXPECT_EQ(handed, QStringList({"pa", "pd", "pf", "pc"}));
}

TEST_F(MultiPicker, TheCheckMarkBelongsToThePhotoThatIsShown) {
  fill(5);
  present(Picker::kPreviewAndSend, 2);
  tap("相机胶卷");
  tapCorner("pc");
  phone.keepPicture("multi-send");
  tap("pb");
  phone.press({300, 280});
  for (const double x : {280, 200, 300}) {
    phone.move({x, 280});
    phone.advance(0.2);
  }
  phone.release();
  phone.advance(1);
  EXPECT_FALSE(preview().selectedButton()->isSelected());
  phone.tapView(*preview().selectedButton());
  phone.keepPicture("multi-preview");
  EXPECT_EQ(preview().selectedNum, 2);

  phone.key(Qt::Key_End);
  phone.key(Qt::Key_Space);
  phone.advance(0.6);
  EXPECT_TRUE(phone.shows("您最多只能选择2张图片"));
  tap("确定");
  phone.key(Qt::Key_Escape);
  phone.advance(0.6);
  EXPECT_FALSE(StatusBar::shared().isHidden());
  tapCorner("pa");
  EXPECT_TRUE(phone.shows("您最多只能选择2张图片"));
  tap("确定");
  tap("发送");
  EXPECT_EQ(handed, QStringList({"pc", "pb"}));
}

TEST_F(MultiPicker, OnlyPhotosOfUpToFiveMegabytesGoAsTheyAre) {
  library.addData("over.jpg", QByteArray(5242881, 'x'));
  library.addData("just.jpg", QByteArray(5242880, 'x'));
  present(Picker::kPreviewAndSend);
  tap("相机胶卷");
  tap("over");
  const auto refuses = [this](const std::function<void()>& act) {
    act();
    phone.advance(0.6);
    EXPECT_TRUE(phone.shows("单张照片发送大小限制5M以内！"));
    tap("确定");
  };
  const auto choose = [this] { phone.key(Qt::Key_Space); };
  choose();
  refuses([this] { tap("原图 (5.00MB)"); });
  EXPECT_FALSE(preview().isSendNormalImage);
  choose();
  tap("原图 (5.00MB)");
  refuses(choose);
  refuses([this] { tap("发送"); });
  phone.key(Qt::Key_End);
  tap("发送");
  EXPECT_EQ(handed, QStringList{"just"});
  EXPECT_TRUE(isOriginal);
}

TEST_F(MultiPicker, LeavesTheGridWhenItsPhotosGoOrTheProgramDoes) {
  fill(2);
  present(Picker::kPreviewAndSend);
  tap("相机胶卷");
  tap("pa");
  for (int i = 0; i < 2; ++i) postNotification(kApplicationWillResignActiveNotification);
  phone.advance(1);
  EXPECT_EQ(picker->viewControllers().size(), 2);
  tap("pa");
  library.remove("pa.png");
  library.remove("pb.png");
  phone.advance(1);
  EXPECT_EQ(picker->viewControllers().size(), 1);
  EXPECT_FALSE(picker->isNavigationBarHidden());
  tap("相机胶卷");
  tap("发送");
  tap("取消");
  EXPECT_EQ(failures, QList{0});
  EXPECT_TRUE(handed.isEmpty());
}

TEST_F(MultiPicker, TheChoiceOutlastsPhotosThatAreBeingCopied) {
  fill(3);
  library.addData("pd.png", "half of it");
  present(Picker::kPickAndDone);
  tap("相机胶卷");
  tap("pa");
  tap("pd");
  library.add("pd.png", TestPhotoLibrary::plain({96, 64}, Qt::red));
  phone.advance(1);
  ASSERT_TRUE(phone.shows("相机胶卷(2/9)"));
  EXPECT_EQ(phone.pixel(phone.viewShowing("pd")->convert(QPointF(10, 10), nullptr)), QColor(255, 128, 128))
      << "below its veil";
  tap("完成");
  EXPECT_EQ(handed, QStringList({"pa", "pd"}));
}

TEST_F(MultiPicker, ARefusedLibraryIsAFailureWithItsCode) {
  PhotoLibrary::shared().setAuthorization(PhotoAuthorization::kDenied);
  present(Picker::kPickAndDone);
  phone.key(Qt::Key_Escape);
  EXPECT_EQ(failures, QList({-3311, 0}));
}

TEST_F(MultiPicker, APhotoOfTheScreensShapeBeginsFillingItAndStillTurns) {
  library.add("wide.png", TestPhotoLibrary::plain({1280, 960}, Qt::blue));
  library.add("tall.png", TestPhotoLibrary::plain({640, 960}, Qt::red));
  std::vector<KPIPCPhoto::Ptr> photos;
  for (const PhotoAsset& asset : library.pictures()) {
    photos.push_back(std::make_shared<KPIPCPhoto>(std::make_shared<KPIPCGridItem>(asset)));
  }
  const auto browser = KPIPCPhotoBrowser::withPhotos(photos);
  browser->broswerType = KPIPCPhotoBrowser::kQuickSend;
  host->presentViewController(browser, false);
  phone.advance(0.1);
  EXPECT_EQ(phone.pixel({160, 50}), QColor(Qt::red));
  EXPECT_FALSE(photos[1]->image().isNull()) << "the neighbour is ready";
  phone.drag({300, 280}, {40, 280});
  phone.advance(1);
  EXPECT_EQ(browser->currentIndex(), 1);
  EXPECT_EQ(browser->pagingScrollView()->currentPage()->zoomScale(),
            browser->pagingScrollView()->currentPage()->minimumZoomScale());
  for (const auto& [y, hides] : {std::pair{20, false}, {280, true}, {20, false}}) {
    phone.tap(QPointF(100, y));
    phone.advance(0.8);
    EXPECT_EQ(browser->areControlsHidden(), hides);
  }
  tap("取消");
  EXPECT_FALSE(host->presentedViewController());
}

TEST_F(MultiPicker, ThePreviewZoomsSparesMemoryAndFollowsAShorterList) {
  fill(3);
  std::vector<KPIPCPhoto::Ptr> photos;
  for (const PhotoAsset& asset : library.pictures()) {
    photos.push_back(std::make_shared<KPIPCPhoto>(std::make_shared<KPIPCGridItem>(asset)));
  }
  const auto list = std::make_shared<KPIPCPhotoBrowserDelegate>();
  list->numberOfPhotosInPhotoBrowser = [&](KPIPCPhotoBrowser&) { return int(photos.size()); };
  list->photoAtIndex = [&](KPIPCPhotoBrowser&, int index) { return photos.at(index); };
  const auto browser = KPIPCPhotoBrowser::withDelegate(list);
  browser->setCurrentPhotoIndex(1);
  host->presentViewController(browser, false);
  phone.advance(0.1);
  const auto page = [&] { return browser->pagingScrollView()->currentPage(); };
  for (const auto& [y, zoom] : {std::pair{20, 1}, {280, 3}, {280, 1}}) {
    phone.doubleTap(QPointF(160, y));
    phone.advance(0.8);
    EXPECT_EQ(page()->zoomScale(), zoom);
  }

  ASSERT_FALSE(photos[2]->image().isNull());
  postNotification(kApplicationDidReceiveMemoryWarningNotification);
  for (int i = 0; i < 3; ++i) EXPECT_EQ(photos[i]->image().isNull(), i != 1) << i;
  phone.key(Qt::Key_Right);
  phone.advance(0.6);
  EXPECT_EQ(phone.pixel({160, 284}).rgb(), QColor::fromHsv(0, 150, 220).rgb());

  photos.resize(1);
  browser->reloadData();
  phone.advance(0.1);
  EXPECT_EQ(browser->currentIndex(), 0);
  EXPECT_EQ(phone.pixel({160, 284}).rgb(), QColor::fromHsv(50, 150, 220).rgb());
}

TEST_F(MultiPicker, AnAlbumOfFilmsHasItsRowWithoutPictures) {
  fill(1);
  library.addData("电影/a.mp4", "film");
  library.addData("音乐/a.mp3", "music");
  present(Picker::kPickAndDone);
  EXPECT_TRUE(phone.shows("电影"));
  EXPECT_TRUE(phone.shows("0"));
  EXPECT_FALSE(phone.shows("音乐"));
  tap("电影");
  phone.key(Qt::Key_Return);
  EXPECT_TRUE(handed.isEmpty());
}

TEST_F(MultiPicker, AnAlbumWithALongNameHasRoomForItsCount) {
  library.add("设备检修现场照片/2026年第四季度/一号变电站/a.png", TestPhotoLibrary::plain({40, 60}, Qt::red));
  library.add("b.png", TestPhotoLibrary::plain({40, 60}, Qt::red));
  present(Picker::kPickAndDone);
  const View* const count = phone.viewShowing("1");
  EXPECT_GE(count->width(), count->sizeThatFits({100, 50}).width());
}

TEST_F(MultiPicker, APreviewThatIsShownTwiceIsReported) {
  struct Log : LogWriter {
    void write(const LogEntry& entry) override { lines.append(entry.message); }
    QStringList lines;
  };
  const auto log = std::make_shared<Log>();
  const auto preview = KPIPCPhotoBrowser::withPhotos({});
  setLogWriter(log);
  host->addChildViewController(preview);
  EXPECT_TRUE(log->lines.isEmpty());
  preview->removeFromParentViewController();
  host->addChildViewController(preview);
  setLogWriter(nullptr);
  EXPECT_EQ(log->lines.size(), 1);
  preview->removeFromParentViewController();
}

}  // namespace
