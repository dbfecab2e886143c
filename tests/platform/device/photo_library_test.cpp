#include "platform/base/files.h"
#include "platform/base/manual_clock.h"
#include "platform/base/notification_center.h"
#include "platform/device/counterparts.h"
#include "platform/device/photos/thumbnails.h"
#include "support/test_photo_library.h"

#include <unistd.h>
#include <filesystem>
#include <QBuffer>
#include <thread>

namespace {

QStringList listing(const PhotoLibrary::Types& types = {MediaType::kPicture}) {
  QStringList lines;
  for (const PhotoAlbum& album : PhotoLibrary::shared().albums(types)) {
    lines += album.name + ':';
    for (const PhotoAsset& asset : album.assets) lines.last() += ' ' + asset.title();
  }
  return lines;
}

QByteArray encoded(const QImage& picture, const char* format) {
  QBuffer buffer;
  picture.save(&buffer, format);
  return buffer.data();
}

// As a network drive that is out of reach: the thread that looks at the folders doesn't come back from it.
class SilentDrive {
 public:
  SilentDrive() {
    EXPECT_EQ(pipe(wake_), 0);
    std::signal(SIGUSR1, [](int) {
      char none = 0;
      std::ignore = read(wake_[0], &none, 1);
    });
    const QDir threads("/proc/self/task");
    for (const QString& id : threads.entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
      QFile name(threads.filePath(id + "/comm"));
      if (name.open(QIODevice::ReadOnly) && name.readAll().trimmed() == "photo library")
        EXPECT_EQ(tgkill(getpid(), id.toInt(), SIGUSR1), 0);
    }
  }
  ~SilentDrive() { close(wake_[1]); }

 private:
  static inline int wake_[2];
};

struct Photos : testing::Test {
  TestPhotoLibrary library;
  const QImage red = TestPhotoLibrary::plain({400, 200}, Qt::red);
};

}  // namespace

TEST_F(Photos, FoldersAreAlbumsAndTheNewestComesFirst) {
  EXPECT_EQ(listing(), QStringList{"相机胶卷:"});
  EXPECT_TRUE(library.pictures().empty());
  for (const char* name :
       {"site/east/photos/2026/12/30/0.jpg", "b/1.jpg", "2.PNG", "2026/12/3.jpg", "b/4.jpg", ".hidden/5.jpg"})
    library.add(name, red);
  QFile::link(library.path(), library.path("b/circle"));
  library.addData("c/6.mp4", "film");
  library.addData("c/7.txt", "text");
  library.addData("c/8.jpg", "");
  EXPECT_EQ(listing(),
            (QStringList{"相机胶卷: 4 3 2 1 0", "2026/12: 3", "b: 4 1", "site/east/photos/2026/12/30: 0"}));
  EXPECT_EQ(listing({MediaType::kVideo}), (QStringList{"相机胶卷: 6", "c: 6"}));
  EXPECT_EQ(library.pictures().front().title(), "4");
  PhotoLibrary::shared().setAuthorization(PhotoAuthorization::kDenied);
  EXPECT_EQ(listing(), QStringList());
}

TEST_F(Photos, WhatOtherProgramsWriteIsNoticedWhenItIsWhole) {
  ManualClock clock;
  QStringList told;
  const auto observation =
      observe(kPhotoLibraryDidChangeNotification, [&](const Notification&) { told = listing(); });
  const auto comesTo = [&](const QStringList& expected) {
    return BuiltProgram::waitUntil([&] { return clock.advance(1), told == expected; });
  };
  clock.advance(1);
  QDir(library.path()).mkdir("new");
  QFile slow(library.path("new/slow.jpg"));
  slow.open(QIODevice::WriteOnly);
  red.save(library.path("quick.jpg"));
  ASSERT_TRUE(comesTo({"相机胶卷: quick"}));
  QFile::remove(library.path("quick.jpg"));
  ASSERT_TRUE(comesTo({"相机胶卷:"}));
  slow.write(encoded(red, "JPEG"));
  slow.close();
  EXPECT_TRUE(comesTo({"相机胶卷: slow", "new: slow"}));
}

// As when another computer puts a scan onto a network drive, or all watches of the desktop are taken.
TEST_F(Photos, WhatNoWatchTellsIsSeenWhenAWorkerAsks) {
  std::filesystem::last_write_time(library.path().toStdString(), {});  // two files may come in one tick
  PhotoLibrary::shared().reload();
  red.save(library.path("scan.jpg"));
  QStringList seen;
  std::thread([&] { seen = listing(); }).join();
  EXPECT_EQ(seen, QStringList{"相机胶卷: scan"});
}

TEST_F(Photos, ADriveThatIsOutOfReachHoldsNobodyUp) {
  library.add("known.jpg", red);
  size_t found = 0;
  const auto find = [&] {
    found = 0;
    PhotoLibrary::shared().findAlbums({}, [&](const auto& albums) { found = albums.size(); });
    return BuiltProgram::waitUntil([&] { return found > 0; });
  };
  ASSERT_TRUE(find());
  {
    const SilentDrive drive;
    EXPECT_TRUE(find());
    EXPECT_EQ(listing(), QStringList{"相机胶卷: known"});
    bool isSaved = false;
    PhotoLibrary::shared().save(red, [&](bool saved) { isSaved = saved; });
    EXPECT_TRUE(BuiltProgram::waitUntil([&] { return isSaved; }));
  }
  ManualClock::settle();
  EXPECT_EQ(library.pictures().size(), 2U);
}

TEST_F(Photos, AFolderThatIsMadeOrReplacedLaterIsRead) {
  const SiteSettingsOverride later(kPhotoLibraryFolder, library.path("later"));
  EXPECT_EQ(listing(), QStringList{"相机胶卷:"});
  for (const char* name : {"later/1.jpg", "drive/2.jpg"}) {
    QDir().mkpath(QFileInfo(library.path(name)).path());
    red.save(library.path(name));
  }
  for (const char* name : {"1", "2"}) {
    EXPECT_EQ(listing(), QStringList{QString("相机胶卷: ") + name});
    QDir(library.path()).rename("later", "away");
    QDir(library.path()).rename("drive", "later");
  }
}

TEST_F(Photos, SavedPicturesKeepEachOtherAndFailuresAreTold) {
  const ManualClock clock;
  QList<bool> results;
  const auto note = [&](bool isSaved) { results += isSaved; };
  QImage glass(9, 9, QImage::Format_ARGB32);
  glass.fill(Qt::transparent);
  for (const QImage& picture : {red, red.convertToFormat(QImage::Format_ARGB32), glass, QImage()})
    PhotoLibrary::shared().save(picture, note);
  PhotoLibrary::shared().saveData("no picture", note);
  ManualClock::settle();
  EXPECT_EQ(results, (QList<bool>{true, true, true, false, false}));
  EXPECT_EQ(library.pictures().size(), 3U);
  EXPECT_EQ(QDir(library.path()).entryList({"*.jpg"}).size(), 2);
  EXPECT_EQ(library.pictures().front().creationDate, clock.since1970());

  const SiteSettingsOverride nowhere(kPhotoLibraryFolder, library.pictures().front().path + "/below");
  PhotoLibrary::shared().save(red, note);
  ManualClock::settle();
  EXPECT_FALSE(results.last());
}

TEST_F(Photos, StandUprightAndOddFilesGiveASmallPictureOrNone) {
  QImage lying = red;
  QPainter(&lying).fillRect(200, 0, 200, 200, Qt::blue);
  const QByteArray jpeg = encoded(lying, "JPEG");
  const QByteArray turnRight = QByteArray::fromHex(
      "ffe1 0022 457869660000 4d4d002a00000008 0001 0112 0003 00000001 00060000 00000000");
  library.addData("turned.jpg", jpeg.left(2) + turnRight + jpeg.mid(2));
  const PhotoAsset turned = library.pictures().front();
  EXPECT_EQ(turned.pixelSize(), QSize(200, 400));
  EXPECT_EQ(turned.picture({50, 50}, Qt::KeepAspectRatioByExpanding).size(), QSize(50, 100));
  EXPECT_GT(turned.picture({50, 50}).pixelColor(20, 5).red(), 200);
  EXPECT_GT(turned.picture({50, 50}).pixelColor(5, 45).blue(), 200);

  const auto claiming = [&](const char* size) {
    return QByteArray(jpeg).replace(jpeg.indexOf("\xff\xc0") + 5, 4, QByteArray::fromHex(size));
  };
  const struct {
    const char* name;
    QByteArray data;
    QSize size;
  } cases[] = {{"png.jpg", encoded(red, "PNG"), {100, 50}},
               {"cut.png", encoded(red, "PNG").left(60), {0, 0}},
               {"cut.jpg", jpeg.left(30), {0, 0}},
               {"text.gif", "GIF? No.", {0, 0}},
               {"100mp.jpg", claiming("27102710"), {100, 100}},
               {"200mp.jpg", claiming("2fd03fc0"), {100, 75}},  // as phones take them
               {"4000mp.jpg", claiming("ff00ff00"), {0, 0}}};
  for (const auto& c : cases) {
    library.addData(c.name, c.data);
    EXPECT_EQ(library.pictures().front().picture({100, 100}).size(), c.size) << c.name;
  }
}

TEST_F(Photos, ThumbnailsAreKeptWithinBoundsAndCalledOffWithTheirRequest) {
  library.add("a.bmp", TestPhotoLibrary::plain({1600, 1600}, Qt::red));
  QList<QColor> got;
  const auto request = [&](int side) {
    return Thumbnails::shared().request(library.pictures().front(), QSizeF(side, side), Qt::KeepAspectRatio,
                                        [&](const QImage& picture) { got += picture.pixelColor(0, 0); });
  };
  ThumbnailRequest cell = request(9);
  cell = request(10);
  ManualClock::settle();
  cell = request(10);
  EXPECT_EQ(got, (QList<QColor>{Qt::red, Qt::red}));

  library.add("a.bmp", TestPhotoLibrary::plain({1600, 1600}, Qt::blue));
  cell = request(10);
  ManualClock::settle();
  EXPECT_EQ(got.last(), QColor(Qt::blue));
  for (int side = 1600; side < 1607; ++side) request(side).detach();
  ManualClock::settle();
  EXPECT_EQ(got.size(), 10);
  EXPECT_LE(Thumbnails::shared().keptBytes(), Thumbnails::kMostBytes);
}
