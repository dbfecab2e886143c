// The asset picker with its media browser.
#include "chat/media/pickers/assets/bottom_bar.h"
#include "chat/media/pickers/assets/picker_pieces.h"
#include "chat/media/pickers/assets/zt_asset_cell.h"
#include "chat/media/pickers/assets/zt_asset_picker_controller.h"
#include "chat/media/pickers/assets/zt_media_browse_view.h"
#include "chat/media/pickers/assets/zt_media_cell.h"
#include "chat/media/pickers/assets/zt_player_manager.h"
#include "chat/media/pickers/assets/zt_title_view.h"
#include "platform/device/photos/picker/asset_view.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/bars/status_bar.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controls/slider.h"
#include "support/screen_driver.h"
#include "support/test_photo_library.h"

#include <gtest/gtest.h>
#include <QProcess>
#include <QRandomGenerator>
#include <QThread>

namespace {

QColor colorOf(int number) { return {number * 2, 255 - number * 2, 128}; }

class AssetPicker : public testing::Test {
 protected:
  AssetPicker() {
    phone.show(host);
    delegate->assetPickerControllerDidCancel = [this](auto&) { ++cancels; };
    delegate->didFinishPickingAssets = [this](auto&, const std::vector<ZT_AssetModel>& models) {
      EXPECT_FALSE(host->presentedViewController());
      for (const ZT_AssetModel& model : models) handed.append(model.asset.title());
    };
  }
  ~AssetPicker() override { phone.advance(2); }

  void add(int number, const QString& album = ".") {
    library.add(QString("%1/p%2.png").arg(album).arg(number),
                TestPhotoLibrary::plain({64, 48}, colorOf(number)));
  }
  void present(ZT_AssetPickerOptions options = {.maxAssetsCount = 9}) {
    picker = ZT_AssetPickerController::withOptions(std::move(options), delegate);
    host->presentViewController(NavigationController::withRoot(picker), false);
    phone.advance(0.1);
  }
  ZT_AssetCell& cell(int item) {
    return static_cast<ZT_AssetCell&>(*picker->collectionView()->cellForItem(item));
  }
  void pick(int item) {
    phone.tapView(*cell(item).selectPhotoButton());
    phone.advance(0.2);
  }
  void tap(const QString& text) {
    phone.tapText(text);
    phone.advance(0.6);
  }
  void press(int key) {
    phone.key(key);
    phone.advance(0.6);
  }
  // Films run by the machine's own time.
  void await(const std::function<bool()>& isDone) {
    for (int i = 0; i < 6000 && !isDone(); ++i) {
      QCoreApplication::processEvents();
      phone.settle();
      QThread::msleep(5);
    }
    ASSERT_TRUE(isDone());
  }

  ScreenDriver phone;
  TestPhotoLibrary library;
  std::shared_ptr<ViewController> host = std::make_shared<ViewController>();
  std::shared_ptr<ZT_AssetPickerControllerDelegate> delegate =
      std::make_shared<ZT_AssetPickerControllerDelegate>();
  std::shared_ptr<ZT_AssetPickerController> picker;
  QStringList handed;
  int cancels = 0;
};

TEST_F(AssetPicker, NumbersHoldInAllAlbumsAndAreTheOrderOfHandingOver) {
  for (int i = 0; i < 6; ++i) add(i, i < 2 ? "旅行" : ".");
  present({.maxAssetsCount = 3});
  pick(0);
  pick(2);
  tap("相机胶卷");
  phone.keepPicture("assets-albums");
  tap("旅行(2)");
  pick(0);
  pick(1);
  EXPECT_TRUE(phone.shows("最多选择3张照片"));
  EXPECT_EQ(cell(0).model().number, 3);
  phone.advance(2);
  tap("旅行");
  tap("相机胶卷(6)");
  pick(2);
  phone.keepPicture("assets-picks");
  EXPECT_EQ(cell(0).model().number, 1);
  EXPECT_EQ(cell(4).model().number, 2);
  phone.tap({40, 545});
  tap("确定(2/3)");
  EXPECT_EQ(handed, QStringList({"p5", "p1"}));
  EXPECT_TRUE(picker->isNormalImage());
}

TEST_F(AssetPicker, RenamingAFileNeitherPicksItNorMovesItAmongThePicks) {
  for (int i = 0; i < 3; ++i) add(i);
  present();
  pick(0);
  pick(1);
  ASSERT_TRUE(QFile::rename(library.path("p0.png"), library.path("私人.png")));
  ASSERT_TRUE(QFile::rename(library.path("p2.png"), library.path("会议.png")));
  PhotoLibrary::shared().reload();
  phone.settle();
  tap("确定(2/9)");
  EXPECT_EQ(handed, QStringList({"会议", "p1"}));
}

TEST_F(AssetPicker, WhatIsPickedIsHandedOverWhileTheLibraryChanges) {
  present({.maxAssetsCount = 4});  // empty at first
  QRandomGenerator random(7);
  QStringList files, picks;
  for (int step = 0, next = 0; step < 120; ++step) {
    const int what = files.isEmpty() ? 0 : random.bounded(4);
    const int item = files.isEmpty() ? 0 : random.bounded(std::min(20, int(files.size())));
    if (what == 0) {
      add(next);
      files.prepend(QString("p%1").arg(next++));
    } else if (what == 1 && step % 2) {
      library.remove(files[item] + ".png");
      picks.removeAll(files.takeAt(item));
    } else if (picks.contains(files[item]) || picks.size() < 4) {
      pick(item);
      if (!picks.removeAll(files[item])) picks.append(files[item]);
    }
    phone.advance(0.4);  // nobody clicks on what still moves
    for (const int shown : picker->collectionView()->visibleItems()) {
      ASSERT_EQ(cell(shown).model().asset.title(), files[shown]);
      ASSERT_EQ(cell(shown).model().number, picks.indexOf(files[shown]) + 1);
    }
  }
  press(Qt::Key_Return);
  EXPECT_FALSE(picks.isEmpty());
  EXPECT_EQ(handed, picks);
}

TEST_F(AssetPicker, PhotosThatArriveSlideUnderNoClick) {
  for (int i = 0; i < 60; ++i) add(i);
  present();
  const QPointF place = ScreenDriver::middleOf(*cell(5).selectPhotoButton());
  add(60);
  phone.advance(0.1);
  phone.tap(place);
  EXPECT_TRUE(phone.shows("确定(0/9)")) << "it was meant for the one that moves away";
  phone.advance(1);
  EXPECT_EQ(cell(0).model().asset.title(), "p60");

  GridView& grid = *picker->collectionView();
  grid.setContentOffset({0, 500});
  phone.settle();
  const int item = grid.visibleItems()[6];
  const QString wanted = cell(item).model().asset.title();
  add(61);
  phone.advance(1);
  EXPECT_EQ(cell(item).model().asset.title(), wanted) << "nothing moves further down";
  pick(item);
  grid.setContentOffset({});
  phone.advance(1);
  EXPECT_EQ(cell(0).model().asset.title(), "p61");
  tap("确定(1/9)");
  EXPECT_EQ(handed, QStringList(wanted));
}

TEST_F(AssetPicker, FastScrollingLeavesNoWrongThumbnail) {
  for (int i = 0; i < 100; ++i) add(i);
  present();
  GridView& grid = *picker->collectionView();
  for (const double y : {500, 1500, 100, 1000, 700}) {
    grid.setContentOffset({0, y});
    grid.layoutIfNeeded();
  }
  phone.settle();
  for (const int item : grid.visibleItems()) {
    EXPECT_EQ(cell(item).imageView()->image().pixels().pixelColor(5, 5), colorOf(99 - item));
  }
  pick(grid.visibleItems()[6]);
  tap("重选");
  EXPECT_TRUE(phone.shows("确定(0/9)"));
  press(Qt::Key_Return);
  press(Qt::Key_Escape);
  EXPECT_EQ(cancels, 1);
}

TEST_F(AssetPicker, APageFliesBackToItsOwnThumbnailOrFadesWithoutOne) {
  for (int i = 0; i < 40; ++i) add(i);
  present();
  tap("p38");
  EXPECT_TRUE(StatusBar::shared().isHidden());
  EXPECT_EQ(phone.pixel({160, 284}), colorOf(38));
  EXPECT_EQ(phone.pixel({160, 100}), QColor(Qt::black));
  phone.doubleTap({160, 284});
  phone.advance(0.6);
  EXPECT_EQ(picker->browser()->currentCell()->zoomScale(), 3);
  press(Qt::Key_End);
  phone.key(Qt::Key_Escape);
  phone.advance(0.2);
  const QPointF home = ScreenDriver::middleOf(cell(39));
  EXPECT_EQ(phone.pixel(home - QPointF(45, 45)), colorOf(0)) << "it is nearly there";
  phone.advance(0.2);
  EXPECT_FALSE(picker->browser());

  tap("p1");
  library.remove("p1.png");
  phone.tap({160, 284});
  phone.advance(1);
  EXPECT_FALSE(picker->browser());

  // Closed before the status bar has gone.
  phone.tapText("p2");
  phone.advance(0.05);
  press(Qt::Key_Escape);
  EXPECT_FALSE(picker->browser());
  EXPECT_FALSE(StatusBar::shared().isHidden());
  EXPECT_EQ(cancels, 0);
}

TEST_F(AssetPicker, AFilmPlaysOnFromWhereverTheSliderIsLetGo) {
  ASSERT_EQ(QProcess::execute("ffmpeg",
                              QProcess::splitCommand("-v error -nostdin -f lavfi -i testsrc2=160x90:2:200 "
                                                     "-pix_fmt yuv420p " +
                                                     library.path("a.mp4"))),
            0);
  QFile::copy(library.path("a.mp4"), library.path("b.mp4"));
  PhotoLibrary::shared().reload();
  present({.maxAssetsCount = 9, .videoPickable = true});
  EXPECT_TRUE(phone.shows("03:20"));
  phone.keepPicture("assets-films");
  phone.tapView(cell(0));
  phone.advance(0.6);
  const FilmPlayer& player = ZT_PlayerManager::shareInstance().player();
  for (int film = 0; film < 2; ++film) {
    phone.tap({160, 284});
    EXPECT_EQ(phone.texts().last(), "03:20") << "before the film has been opened";
    phone.advance(0.2);
    await([&] { return !player.view()->picture().isNull(); });
    ZT_PlayerManager::shareInstance().pause();
    EXPECT_FALSE(player.isPlaying());
    ZT_PlayerManager::shareInstance().play();
    EXPECT_TRUE(player.isPlaying());
    phone.drag({67, 553}, {160, film ? 300 : 553.0});
    await([&] { return player.isPlaying(); });
    EXPECT_NEAR(player.currentTime(), 100, 30);
    phone.advance(1.1);
    phone.keepPicture("assets-film");
    EXPECT_NEAR(picker->browser()->currentCell()->bottomBar()->slider()->value(), player.currentTime() / 200,
                0.1);
    EXPECT_EQ(picker->browser()->currentPage(), film);
    if (film == 0) {
      press(Qt::Key_Right);
    } else {
      phone.tap({160, 100});
      phone.advance(0.6);
    }
    EXPECT_FALSE(player.isPlaying());
    ASSERT_TRUE(picker->browser());
  }

  // A double tap only pauses, and the next play begins anew.
  press(Qt::Key_Space);
  await([&] { return player.isPlaying(); });
  EXPECT_LT(player.currentTime(), 60);
  phone.doubleTap({160, 100});
  phone.advance(0.6);
  EXPECT_FALSE(player.isPlaying());
  EXPECT_TRUE(player.view()->superview());
  EXPECT_FALSE(picker->browser()->currentCell()->bottomBar()->superview());
}

TEST(AssetPickerPieces, TimesHaveNoHours) {
  for (const auto& [seconds, text] :
       {std::pair{0.0, "00:00"}, {75.9, "01:15"}, {600, "10:00"}, {3725, "62:05"}}) {
    EXPECT_EQ(asset_picker::getNewTimeFromSecond(seconds), text);
  }
}

TEST_F(AssetPicker, ItsBaseScreenHasATitleAndAWayBack) {
  const auto stack = NavigationController::withRoot(std::make_shared<ViewController>());
  const auto screen = std::make_shared<ZT_RootViewController>();
  host->presentViewController(stack, false);
  stack->pushViewController(screen, false);
  screen->titleView()->setTitleString(QString(40, u'长'));
  screen->titleView()->setTitleString({});
  EXPECT_EQ(screen->titleView()->width(), 220);
  phone.advance(0.1);
  phone.tapView(*screen->navigationItem()->leftItems().front()->view());
  EXPECT_EQ(stack->viewControllers().size(), 1);
}

}  // namespace
