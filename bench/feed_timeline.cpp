#include "api/accountx.h"
#include "directory/person.h"
#include "feed/models/model.h"
#include "feed/timeline/circle_view_controller.h"
#include "harness/bar.h"
#include "platform/base/folders.h"
#include "platform/objects/save_context.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window.h"
#include "reference/feed.h"
#include "reference/pictures.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"
#include "store/feed/dong_tai.h"
#include "store/feed/dong_tai_service.h"
#include "store/feed/records/dongtai_packet.h"
#include "store/receiving/save_backlog.h"
#include "transfer/file_translation.h"
#include "ui_kit/navigation/sb_navigation_controller.h"
#include "utilities/files.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QTemporaryDir>
#include <thread>

namespace {

constexpr double kFrame = 0.016, kScrollStep = 26;
constexpr int kScrolled = 300;

DongtaiSinglePacket postWithId(quint32 sid) {
  const plain::FeedPost told = plain::feedPost(int(sid));
  const auto time = quint32(told.time);
  DongtaiPacketContent content{.authorId = quint32(told.author),
                               .create_time = time,
                               .content = told.text + (told.hasEmoticon ? "[/:ZAN]" : "")};
  for (int i = 0; i < told.pictures; ++i)
    content.imagePackets.append({sid * 10 + quint32(i), 1000, 150, 200});
  DongtaiSinglePacket post{.sid = sid, .dongtaiPacketContent = content};
  quint32 count = 0;
  for (const int person : told.likers) {
    post.dongtaiPacketComments.append({1, sid * 10 + count, time + 9 - count, quint32(person)});
    ++count;
  }
  for (const auto& [author, text] : told.comments) {
    post.dongtaiPacketComments.append(
        {0, sid * 10 + count, time + count, quint32(author), 0, {.content = text}});
    ++count;
  }
  return post;
}

void push(quint32 first, quint32 count) {
  const auto packet = std::make_shared<DongtaiPacket>();
  for (quint32 sid = first; sid < first + count; ++sid) packet->dongtaiSinglePackets.append(postWithId(sid));
  DongTaiService(std::make_shared<SaveBacklog>()).handleDongtaiPacket(packet);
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
    for (int post = 1; post <= kScrolled; ++post) {
      for (int i = 0; i < plain::feedPost(post).pictures; ++i) {
        QImage picture(200, 150, QImage::Format_RGB32);
        picture.fill(plain::feedPictureColor(post, i));
        picture.save(files::fullPathOfFile(QString("thumbs/%1.jpg").arg(post * 10 + i)));
      }
    }
    screen.resize(640, 1136);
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
      for (int id = 1; id <= plain::kFeedPeople; ++id) {
        auto* person = save.create<Person>();
        person->setPersonId(id);
        person->setName(plain::feedName(id));
        person->setHeadPic(QString::number(id % 11));
      }
    });
    push(1, posts);
    giveThumbnails();
  }

  static void giveThumbnails() {
    accountStore().save([](SaveContext& save) {
      for (FileTranslation* file : save.find<FileTranslation>()) {
        file->setThumbFilePath(QString("thumbs/%1.jpg").arg(10 + (file->fileId() - 10) % (kScrolled * 10)));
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

  // Of each frame from the first of 300 posts to the last, the shortest first. A list reaches down to 100
  // posts, page by page as the finger moves; the others arrive while it is open. Each picture is read when it
  // first comes into view.
  std::vector<double> framesOfScrolling(plain::Feed& expected) {
    signIn(QString("scroll%1").arg(++accounts), PostWindow::kMost);
    TableView& table = open();
    push(PostWindow::kMost + 1, kScrolled - PostWindow::kMost);
    giveThumbnails();
    paint();
    std::vector<double> frames;
    const auto isAtEnd = [&] {
      return table.contentOffset().y() + kScrollStep >= table.contentSize().height() - table.height();
    };
    // This finger is quicker than the timer that brings a page.
    for (const QDeadlineTimer deadline(60'000); !isAtEnd() || table.numberOfRows(0) < kScrolled;) {
      if (deadline.hasExpired()) fail("posts are missing");
      frames.push_back(processorSecondsOf([&] {
        if (!isAtEnd()) table.wheelTurned({.delta = {0, -kScrollStep}, .phase = Wheel::Phase::kMoved});
        QApplication::processEvents();  // lays out and paints
      }));
      if (isAtEnd()) std::this_thread::sleep_for(std::chrono::milliseconds(16));
    }
    if (table.contentSize().height() != expected.height()) fail("the rows differ in height");
    checkPicture(expected.paint(table.contentOffset().y()));
    std::ranges::sort(frames);
    return frames;
  }

  // Portraits and signs are not the same, and the last pictures may still be on their way.
  void checkPicture(const QImage& expected) {
    constexpr double kTolerance = 3;
    const QRect room(0, screen.height() - expected.height(), expected.width(), expected.height());
    for (const QDeadlineTimer deadline(10'000);
         plain::differenceOf(screen.grab(room).toImage(), expected) >= kTolerance; paint()) {
      if (deadline.hasExpired()) fail("the pictures differ");
    }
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

plain::Feed& plainFeed() {
  static auto* feed = new plain::Feed(kScrolled);
  return *feed;
}

// The frame that `percent` of all frames don't exceed. One scrolling serves every figure, whichever asks
// first.
double frameAt(size_t percent) {
  static const std::vector<double> frames = timelines().framesOfScrolling(plainFeed());
  return frames[(frames.size() - 1) * percent / 100];
}

double plainFrameAt(size_t percent) {
  std::vector<double> frames;
  for (double y = kScrollStep; y < plainFeed().height() - plain::kFeedRoom; y += kScrollStep) {
    frames.push_back(processorSecondsOf([y] { plainFeed().paint(y); }));
  }
  std::ranges::sort(frames);
  return frames[(frames.size() - 1) * percent / 100];
}

const Bar openMany{"feed.open", 1.33, [] { return timelines().secondsToOpen(10000); },
                   [] { return timelines().secondsToOpen(100); }};
const Bar most{"feed.scroll.p95", 2, [] { return frameAt(95); }, [] { return plainFrameAt(95); }, "s", 1};
const Bar worst{"feed.scroll.longest", 1, [] { return frameAt(100); }, [] { return kFrame; }, "s", 1};
const Bar stall{"feed.stall", 1, [] { return timelines().longestStall(); }, [] { return kFrame; }, "s", 5};

}  // namespace
