#include "api/accountx.h"
#include "directory/person.h"
#include "feed/models/model.h"
#include "feed/timeline/circle_view_controller.h"
#include "harness/bar.h"
#include "platform/base/folders.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_service.h"
#include "store/feed/records/dongtai_packet.h"
#include "transfer/file_translation.h"
#include "ui_kit/navigation/sb_navigation_controller.h"
#include "utilities/files.h"

#include <QApplication>
#include <QPainter>
#include <QTemporaryDir>
#include <thread>

namespace {

constexpr int kPeople = 30, kThumbnails = 60;
constexpr double kFrame = 0.016, kScrollStep = 26;

// Posts of everyday length with up to nine pictures, likes and comments.
DongtaiSinglePacket postWithId(quint32 sid) {
  static const QString kTexts[] = {
      "新版本的启动时间比上一版快了一半，客户端组的同学们辛苦了！[/:ZAN]", "下班路上的晚霞。",
      "年度团建圆满结束，两天一夜，三十二个人一个都没少。照片先发几张，其余的在 www.yunshan.example/photos",
      "Found it at last: the crash only happens on the last day of a month. 🎉"};
  const quint32 time = 1700000000 + sid * 60;
  DongtaiPacketContent content{
      .authorId = 1 + sid % kPeople, .create_time = time, .content = kTexts[sid % 4] + QString::number(sid)};
  for (quint32 i = 0; i < sid % 10; ++i) content.imagePackets.append({sid * 10 + i, 1000, 150, 200});
  DongtaiSinglePacket post{.sid = sid, .dongtaiPacketContent = content};
  for (quint32 i = 0; i < sid % 5 + sid % 4; ++i) {
    post.dongtaiPacketComments.append(
        {.type = i < sid % 5 ? 1U : 0U,
         .sid = sid * 10 + i,
         .updateTime = time + i,
         .authorId = 1 + (sid + i) % kPeople,
         .content = {.content = "可以拿来当壁纸吗？" + QString::number(sid + i)}});
  }
  return post;
}

void push(quint32 first, quint32 count) {
  const auto packet = std::make_shared<DongtaiPacket>();
  for (quint32 sid = first; sid < first + count; ++sid) packet->dongtaiSinglePackets.append(postWithId(sid));
  DongTaiService().handleDongtaiPacket(packet);
}

// Of the main thread, which a busy machine doesn't lengthen.
double processorSecondsOf(const std::function<void()>& work) {
  const auto now = [] {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
  };
  const double start = now();
  work();
  return now() - start;
}

// A phone on which accounts with so many posts are opened.
struct Timelines {
  QTemporaryDir home;
  Screen screen;
  std::shared_ptr<Window> window = std::make_shared<Window>();
  std::shared_ptr<SBNavigationController> stack =
      SBNavigationController::withRoot(std::make_shared<ViewController>());
  int accounts = 0;

  Timelines() {
    folders::setHome(home.path());
    files::createFolder("thumbs");
    for (int i = 0; i < kThumbnails; ++i) {
      QImage picture(200, 150, QImage::Format_RGB32);
      picture.fill(QColor::fromHsv(i * 6, 120, 220));
      picture.save(files::fullPathOfFile(QString("thumbs/%1.jpg").arg(i)));
    }
    window->setRootViewController(stack);
    window->makeKeyAndVisible();
    screen.show();
  }

  void signIn(const QString& name, quint32 posts) {
    stack->popToRootViewControllerAnimated(false);
    paint();
    accountStore().close();
    const auto account = std::make_shared<Accountx>();
    account->setAccount(name + "@yunshan.example");
    account->setPersonId(1);
    Accountx::setCurrentAccount(account);
    if (!DbManager::setupDbWithAccount()) fail("no store");
    Model::forgetAll();
    if (accountStore().main().count<Person>() > 0) return;
    accountStore().save([](SaveContext& save) {
      for (int id = 1; id <= kPeople; ++id) {
        auto* person = save.create<Person>();
        person->setPersonId(id);
        person->setName(QString("同事%1").arg(id));
        person->setHeadPic(QString::number(id % 11));
      }
    });
    push(1, posts);
    giveThumbnails();
  }

  static void giveThumbnails() {
    accountStore().save([](SaveContext& save) {
      for (FileTranslation* file : save.find<FileTranslation>()) {
        file->setThumbFilePath(QString("thumbs/%1.jpg").arg(file->fileId() % kThumbnails));
      }
    });
  }

  TableView& open() {
    const auto timeline = std::make_shared<CircleViewController>();
    stack->pushViewController(timeline, false);
    paint();
    return *timeline->tableView();
  }
  void paint() {
    QApplication::processEvents();
    screen.repaint();
  }

  // From the tap to the painted posts, none of which has been measured before.
  double secondsToOpen(quint32 posts) {
    signIn(QString("of%1").arg(posts), posts);
    paint();
    TableView* table = nullptr;
    const double seconds = processorSecondsOf([&] { table = &open(); });
    if (table->numberOfRows(0) != PostWindow::kPage) fail("the newest posts are missing");
    return seconds;
  }

  // Of each frame from the first of 300 posts to the last, the shortest first.
  std::vector<double> framesOfScrolling() {
    signIn(QString("scroll%1").arg(++accounts), 0);
    TableView& table = open();
    push(1, 300);
    giveThumbnails();
    paint();
    if (table.numberOfRows(0) != 300) fail("posts are missing");
    std::vector<double> frames;
    for (double y = 0; y < table.contentSize().height() - table.height(); y += kScrollStep) {
      frames.push_back(processorSecondsOf([&] {
        table.setContentOffset({0, y});
        QApplication::processEvents();  // lays out and paints
      }));
    }
    std::ranges::sort(frames);
    return frames;
  }

  // The longest time for which the screen doesn't answer while one packet brings 500 posts.
  double longestStall() {
    signIn(QString("stall%1").arg(++accounts), 30);
    TableView& table = open();
    std::thread worker([] { push(31, 500); });
    double longest = 0;
    while (table.numberOfRows(0) < PostWindow::kPage + 500) {
      longest = std::max(longest, processorSecondsOf([] { QApplication::processEvents(); }));
    }
    worker.join();
    return longest;
  }
};

Timelines& timelines() {
  static auto* timelines = new Timelines;  // the store's threads end with the process
  return *timelines;
}

// The frame that `percent` of all frames don't exceed. One scrolling serves every figure, whichever asks
// first.
double frameAt(size_t percent) {
  static const std::vector<double> frames = timelines().framesOfScrolling();
  return frames[(frames.size() - 1) * percent / 100];
}

const Bar openMany{"feed.open", 1.33, [] { return timelines().secondsToOpen(10000); },
                   [] { return timelines().secondsToOpen(100); }};
// Most frames only paint; those that bring a row must not cost much more.
const Bar even{"feed.scroll.p95-to-median", 2,   [] { return frameAt(95); },
               [] { return frameAt(50); },  "s", 1};
const Bar worst{"feed.scroll.longest", 1, [] { return frameAt(100); }, [] { return kFrame; }, "s", 1};
const Bar stall{"feed.stall", 1, [] { return timelines().longestStall(); }, [] { return kFrame; }, "s", 5};

}  // namespace
