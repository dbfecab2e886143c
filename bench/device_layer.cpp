#include "harness/bar.h"
#include "platform/device/codes/qr_code.h"
#include "platform/device/film/film_player.h"
#include "platform/device/photos/photo_asset.h"
#include "platform/device/web/web_view.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window.h"
#include "reference/photos.h"
#include "reference/qr_reading.h"

#include <unistd.h>

#include <ctime>
#include <QEventLoop>
#include <QProcess>
#include <QTemporaryDir>
#include <QTimer>

namespace {

QString scratch(const QString& name) {
  static const QTemporaryDir folder;
  return folder.filePath(name);
}

double secondsOfThumbnail(const std::function<QImage(const QString&)>& read) {
  static const QString path = (plain::writePhoto(scratch("photo.jpg")), scratch("photo.jpg"));
  QImage picture;
  const double seconds = secondsOf([&] { picture = read(path); });
  if (picture.size() != QSize(200, 150)) fail("the thumbnail has another size");
  return seconds;
}

const Bar thumbnail{
    "device.thumbnail", 1.2,
    [] {
      return secondsOfThumbnail([](const QString& path) {
        return PhotoAsset{path, MediaType::kPicture}.picture({200, 200});
      });
    },
    [] { return secondsOfThumbnail([](const QString& path) { return plain::readScaled(path, 200); }); }};

double secondsOfCode(const std::function<QString(const QImage&)>& read) {
  const QString text = "http://example.com/reg/qr.php?account=linyue@example.com&id=10002";
  QImage frame(1280, 720, QImage::Format_RGB32);
  frame.fill(QColor(200, 190, 170));
  QPainter(&frame).drawImage(440, 160, qr_code::make(text));
  QString found;
  const double seconds = secondsOf([&] { found = read(frame); });
  if (found != text) fail("the code was not read");
  return seconds;
}

const Bar code{
    "device.frame_to_text", 1.3,
    [] { return secondsOfCode([](const QImage& frame) { return qr_code::read(frame).value_or(""); }); },
    [] { return secondsOfCode(plain::textOfFrame); }};

// The view on the phone's screen, at twice its size.
struct Stage {
  explicit Stage(const std::shared_ptr<View>& view) {
    view->setFrame(Phone::shared().screenBounds());
    window->addSubview(view);
    window->makeKeyAndVisible();
    screen.resize((Phone::shared().size * 2).toSize());
    screen.show();
  }
  void run(double mostSeconds) {
    QTimer limit;
    limit.callOnTimeout(&loop, &QEventLoop::quit);
    limit.start(int(mostSeconds * 1000));
    loop.exec();
  }

  Screen screen;
  std::shared_ptr<Window> window = std::make_shared<Window>();
  QEventLoop loop;
};

double secondsOfThisThread() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

struct Showing {
  double lostOfHundred = 0;
  double longestHold = 0;  // processor time of the main thread between two turns of its loop
};

Showing showFilm() {
  constexpr int kFrames = 90;
  static const bool isMade =
      QProcess::execute("ffmpeg", {"-v", "error", "-f", "lavfi", "-i", "testsrc2=1280x720:30:3", "-pix_fmt",
                                   "yuv420p", scratch("film.mp4")}) == 0;
  if (!isMade) fail("there is no film");
  struct Counter : View {
    void draw(QPainter&) override {
      if (const QImage& picture = static_cast<FrameView*>(superview())->picture(); !picture.isNull())
        painted.insert(picture.cacheKey());
    }
    std::set<qint64> painted;
  };
  FilmPlayer player;
  Stage stage(player.view());
  const auto counter = std::make_shared<Counter>();
  counter->setFrame(player.view()->bounds());
  player.view()->addSubview(counter);
  const auto events = std::make_shared<FilmPlayerDelegate>();
  events->didFinish = [&] { stage.loop.quit(); };
  player.delegate = events;
  player.open(scratch("film.mp4"));
  stage.run(0.5);

  Showing showing;
  QTimer pulse;
  pulse.callOnTimeout([&, last = secondsOfThisThread()]() mutable {
    const double now = secondsOfThisThread();
    showing.longestHold = std::max(showing.longestHold, now - std::exchange(last, now));
  });
  pulse.start(1);
  player.play();
  stage.run(30);
  showing.lostOfHundred = 100.0 * (kFrames - int(counter->painted.size())) / kFrames;
  return showing;
}

const Bar frames{"device.film_frames_lost", 1,        [] { return showFilm().lostOfHundred; },
                 [] { return 5.0; },        "of 100", 1};
const Bar hold{"device.film_holds_main_queue", 1,   [] { return showFilm().longestHold; },
               [] { return 0.016; },           "s", 1};

// Of the process and all below it.
double processorSeconds(const QString& process) {
  const auto contentOf = [](const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? QString(file.readAll()) : QString();
  };
  double seconds = 0;
  for (const QFileInfo& thread :
       QDir("/proc/" + process + "/task").entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot)) {
    seconds += contentOf(thread.filePath() + "/schedstat").section(' ', 0, 0).toDouble() / 1e9;
    for (const QString& child : contentOf(thread.filePath() + "/children").split(' ', Qt::SkipEmptyParts))
      seconds += processorSeconds(child);
  }
  return seconds;
}

// Nothing, but for the engine's own housekeeping.
const Bar idlePage{
    "device.idle_web_page",
    1,
    [] {
      if (geteuid() == 0) qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
      const auto web = std::make_shared<WebView>();
      Stage stage(web);
      web->loadHtml(QString("<p>各位同事：本周五下午三点在三楼会议室召开季度总结会。").repeated(50));
      stage.run(12);  // the engine tidies up some seconds after a load
      if (web->contentHeight() == 0) fail("the page is not shown");
      constexpr double kSeconds = 6;
      const double before = processorSeconds("self");
      if (before == 0) fail("the system doesn't tell processor times");
      stage.run(kSeconds);
      return 100 * std::max(0.0, processorSeconds("self") - before) / kSeconds;
    },
    [] { return 0.5; },
    "% of a core",
    1};

}  // namespace
