// The screens for pictures in a running window, on photos of 12 megapixels. Times are the main thread's own,
// so that the workers, and whatever else the machine does, don't count.
#include "chat/media/browser/vb_photo_browser.h"
#include "chat/media/doodle/tuya_view.h"
#include "chat/media/pickers/assets/zt_asset_picker_controller.h"
#include "chat/media/pickers/multi/kp_image_picker_controller.h"
#include "chat/media/pickers/multi/kpipc_assets_controller.h"
#include "harness/bar.h"
#include "platform/base/clock.h"
#include "platform/base/manual_clock.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window.h"
#include "platform/views/tree/window_stack.h"
#include "reference/photos.h"

#include <unistd.h>
#include <cmath>
#include <filesystem>
#include <QCoreApplication>
#include <QDir>
#include <QKeyEvent>
#include <QTemporaryDir>
#include <QThread>

namespace {

double megabytes() {
  QFile statm("/proc/self/statm");
  statm.open(QIODevice::ReadOnly);
  return statm.readAll().split(' ').value(1).toDouble() * getpagesize() / 1e6;
}

// A folder with so many names for one photo.
QString library(int count) {
  static const QTemporaryDir home;
  const QString photo = home.filePath("photo"), folder = home.filePath(QString::number(count));
  if (!QFile::exists(photo)) plain::writePhoto(photo);
  if (QDir().mkdir(folder)) {
    for (int i = 0; i < count; ++i) {
      std::filesystem::create_hard_link(photo.toStdString(),
                                        (folder + QString("/%1.jpg").arg(i)).toStdString());
    }
  }
  return folder;
}

struct Stage {
  explicit Stage(int photos) : site(kPhotoLibraryFolder, library(photos)) {
    PhotoLibrary::shared().reload();
    window->setRootViewController(std::make_shared<ViewController>());
    window->makeKeyAndVisible();
    screen.resize(640, 1136);
    screen.show();
    run(0.02);
  }
  ~Stage() {
    window = nullptr;
    ManualClock::settle();
  }

  void turn(const std::function<void()>& work) {
    worstTurn = std::max(worstTurn, processorSecondsOf(work));
    mostMemory = std::max(mostMemory, megabytes());
  }
  void run(double seconds) {
    for (const double end = Clock::shared().uptime() + seconds; Clock::shared().uptime() < end;) {
      turn([] { QCoreApplication::processEvents(); });
      QThread::msleep(1);
    }
  }
  void beginMeasuring() {
    worstTurn = 0;
    mostMemory = memory = megabytes();
  }

  const SiteSettingsOverride site;
  Screen screen;
  std::shared_ptr<Window> window = std::make_shared<Window>();
  double worstTurn = 0, memory = 0, mostMemory = 0;
};

// Both open a picker up to the first frame of its grid, and give that.
using Opening = ScrollView& (*)(Stage&);

ScrollView& openAssets(Stage& stage) {
  const auto picker = ZT_AssetPickerController::withOptions({.maxAssetsCount = 9}, {});
  stage.window->rootViewController()->presentViewController(NavigationController::withRoot(picker), false);
  keep(WindowStack::shared().picture());
  return *picker->collectionView();
}

ScrollView& openMulti(Stage& stage) {
  const auto picker = KPImagePickerController::withBlocks({}, {}, 9);
  picker->pickMode = KPImagePickerController::kPreviewAndSend;
  stage.window->rootViewController()->presentViewController(picker, false);
  const auto grid = std::make_shared<KPIPCAssetsController>(
      picker, std::make_shared<PhotoAlbum>(std::move(PhotoLibrary::shared().albums().front())));
  picker->pushViewController(grid, false);
  keep(WindowStack::shared().picture());
  return *grid->tableView();
}

Bar::Side opening(Opening open, int photos) {
  return [=] {
    Stage stage(photos);
    return processorSecondsOf([&] { open(stage); });
  };
}

struct Figures {
  double worstTurn, growth;
};

// From end to end and back, as fast as a hand throws at most and faster; then slowly enough for the
// thumbnails to come and fill their cache.
template <Opening open>
const Figures& flinging() {
  static const Figures figures = [] {
    Stage stage(5000);
    ScrollView& grid = open(stage);
    stage.run(0.3);
    stage.beginMeasuring();
    const double end = grid.contentSize().height() - grid.height();
    for (int frame = 0; frame < 900; ++frame) {
      const double y = frame < 300 ? end * std::sin(frame * M_PI / 300) : (frame - 300) * 25.0;
      grid.setContentOffset({0, y});
      stage.run(1 / 60.0);
    }
    return Figures{stage.worstTurn, stage.mostMemory - stage.memory};
  }();
  return figures;
}

const Figures& paging() {
  static const Figures figures = [] {
    Stage stage(100);
    std::vector<VBPhoto::Ptr> photos;
    for (const auto albums = PhotoLibrary::shared().albums();
         const PhotoAsset& asset : albums.front().assets) {
      photos.push_back(VBPhoto::photoWithFilePath(asset.path));
    }
    const auto delegate = std::make_shared<VBPhotoBrowserDelegate>();
    delegate->numberOfPhotosInPhotoBrowser = [&](VBPhotoBrowser&) { return int(photos.size()); };
    delegate->photoAtIndex = [&](VBPhotoBrowser&, int index) { return photos[index]; };
    const auto browser = VBPhotoBrowser::showWithDelegate(delegate, 0);
    stage.run(0.5);
    stage.beginMeasuring();
    for (int index = 1; index < 100; ++index) {
      stage.turn([] { WindowStack::shared().key(QKeyEvent(QEvent::KeyPress, Qt::Key_Right, {})); });
      for (int waited = 0; photos[index]->underlyingImage().isNull(); ++waited) {
        if (waited == 500) fail("A photo never came");
        stage.run(0.02);
      }
      while (browser->currentPageIndex() != index) stage.run(0.02);
    }
    stage.run(0.4);
    return Figures{stage.worstTurn, stage.mostMemory - stage.memory};
  }();
  return figures;
}

// A stroke of 20 moves with a frame after each, after so many others.
double stroke(int earlier) {
  const auto window = std::make_shared<Window>();
  const auto canvas = std::make_shared<TUYAView>(QRectF(15, 79, 290, 434));
  canvas->penColor = Qt::red;
  canvas->lineWidth = 5;
  window->addSubview(canvas);
  window->makeKeyAndVisible();
  WindowStack& stack = WindowStack::shared();
  const auto draw = [&](double y, bool paints) {
    for (int i = 0; i <= 21; ++i) {
      const auto phase = i == 0    ? Touch::Phase::kBegan
                         : i == 21 ? Touch::Phase::kEnded
                                   : Touch::Phase::kMoved;
      stack.touch(0, phase, {30.0 + 12 * i, y + 15 * std::sin(i)}, Clock::shared().uptime());
      if (paints) keep(stack.picture());
    }
  };
  for (int i = 0; i < earlier; ++i) draw(100 + i * 0.78, false);
  const double seconds = processorSecondsOf([&] { draw(300, true); });
  if (std::ssize(canvas->pathArray()) != earlier + 1) fail("Strokes were lost");
  return seconds;
}

Bar::Side fixed(double figure) {
  return [figure] { return figure; };
}

const Bar assetsOpen{"pictures.assets_open",  1.33, opening(openAssets, 5000),
                     opening(openAssets, 50), "s",  10};
const Bar multiOpen{"pictures.multi_open", 1.33, opening(openMulti, 5000), opening(openMulti, 50), "s", 10};
const Bar assetsFrame{
    "pictures.assets_fling_frame", 1, [] { return flinging<openAssets>().worstTurn; }, fixed(0.016), "s", 1};
const Bar multiFrame{
    "pictures.multi_fling_frame", 1, [] { return flinging<openMulti>().worstTurn; }, fixed(0.016), "s", 1};
// Of both together, since they fill one cache.
const Bar flingMemory{"pictures.fling_memory",
                      1,
                      [] { return flinging<openAssets>().growth + flinging<openMulti>().growth; },
                      fixed(80),
                      "MB",
                      1};
const Bar pagingTurn{"pictures.paging_turn", 1, [] { return paging().worstTurn; }, fixed(0.016), "s", 1};
const Bar pagingMemory{"pictures.paging_memory", 1, [] { return paging().growth; }, fixed(200), "MB", 1};
const Bar doodleStroke{"pictures.doodle_stroke", 1.5, [] { return stroke(499); },
                       [] { return stroke(0); }, "s", 10};

}  // namespace
