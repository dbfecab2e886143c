#include "platform/base/files.h"
#include "platform/device/counterparts.h"
#include "platform/device/film/movie_player_view_controller.h"
#include "platform/device/sound/audio_recorder.h"
#include "support/desktop_bus.h"
#include "support/screen_driver.h"

#include <QDBusMessage>
#include <QDBusVirtualObject>
#include <QThread>
#include <set>

namespace {

// A desktop that would show its screen saver as soon as nobody minds.
struct ScreenSaver : QDBusVirtualObject {
  QString introspect(const QString&) const override { return {}; }
  bool handleMessage(const QDBusMessage& call, const QDBusConnection& from) override {
    if (call.member() == "Inhibit") {
      wishes.insert(++last);
      return from.send(call.createReply(last));
    }
    return call.member() == "UnInhibit" && wishes.erase(call.arguments()[0].toUInt()) == 1;
  }
  std::set<quint32> wishes;
  quint32 last = 0;
};

QString nameOf(const QColor& color) {
  const std::pair<const char*, QColor> known[] = {
      {"red", Qt::red}, {"green", Qt::green}, {"blue", Qt::blue}, {"black", Qt::black}};
  for (const auto& [name, is] : known) {
    if (std::abs(color.red() - is.red()) + std::abs(color.green() - is.green()) +
            std::abs(color.blue() - is.blue()) <
        24)
      return name;
  }
  return color.name();
}

struct Film : testing::Test {
  Film() {
    useNoSoundServer();
    events->didFinish = [this] { ++ends; };
    events->didFail = [this] { ++failures; };
    player.delegate = events;
    player.view()->setFrame({0, 0, 90, 160});
    driver.show(player.view());
  }

  // Stored lying on its side; upright it is red above, and below green, in its second half blue.
  QString makeFilm(double seconds) {
    const QString lying = folder.filePath("lying.mp4"), path = folder.filePath("片 #1%20.mp4");
    ffmpeg(QString("-f lavfi -i color=0x00ff00:320x180:25:%1,drawbox=c=blue:t=fill:enable=gte(t\\,%2),"
                   "drawbox=w=160:c=red:t=fill -f lavfi -i sine=d=%1 -c:v libx264 -preset ultrafast -pix_fmt "
                   "yuv420p ")
               .arg(seconds)
               .arg(seconds / 2) +
           lying);
    ffmpeg("-i " + lying + " -c copy -metadata:s:v rotate=270 \"" + path + '"');
    return path;
  }
  QString shown() { return nameOf(driver.pixel({45, 40})) + ' ' + nameOf(driver.pixel({45, 120})); }
  bool waitToSee(const QString& colors) {
    return BuiltProgram::waitUntil([&] { return shown() == colors; });
  }

  ScreenDriver driver;
  QTemporaryDir folder;
  FilmPlayer player;
  std::shared_ptr<FilmPlayerDelegate> events = std::make_shared<FilmPlayerDelegate>();
  int ends = 0, failures = 0;
};

}  // namespace

TEST_F(Film, StandsUprightInItsColoursSeeksAndPlaysTwice) {
  const QString path = makeFilm(1);
  const FilmFacts facts = film_file::facts(path).value();
  EXPECT_EQ(facts.size, QSize(180, 320));
  EXPECT_NEAR(facts.duration, 1, 0.05);
  const QImage thumbnail = film_file::thumbnail(path, {80, 80});
  EXPECT_EQ(thumbnail.size(), QSize(45, 80));
  EXPECT_EQ(nameOf(thumbnail.pixelColor(44, 10)) + nameOf(thumbnail.pixelColor(44, 70)), "redgreen");

  QStringList heard;
  events->didLoad = [&](double part) { heard += QString::number(part); };
  events->bufferDidEmpty = [&] { heard += "empty"; };
  events->isLikelyToKeepUp = [&] { heard += "filled"; };
  player.open(path);
  ASSERT_TRUE(waitToSee("red green")) << shown().toStdString();
  EXPECT_EQ(heard, QStringList({"1", "filled"}));
  player.seek(0.6);
  ASSERT_TRUE(waitToSee("red blue"));
  EXPECT_EQ(heard.mid(2), QStringList({"empty", "filled"}));
  for (int round = 1; round <= 2; ++round) {
    QList<bool> seeks;
    player.seek(0.1, [&](bool isFinished) { seeks += isFinished; });
    player.seek(0.6, [&](bool isFinished) { seeks += isFinished; });
    ASSERT_TRUE(waitToSee("red blue") && BuiltProgram::waitUntil([&] { return seeks.size() == 2; }));
    EXPECT_EQ(seeks, (QList<bool>{false, true}));
    EXPECT_NEAR(player.currentTime(), 0.6, 0.05);
    player.seek(0.2);
    ASSERT_TRUE(waitToSee("red green"));
    player.play();
    ASSERT_TRUE(BuiltProgram::waitUntil([&] { return ends == round; }));
    EXPECT_EQ(shown(), "red blue");
    EXPECT_FALSE(player.isPlaying());
    player.seek(0);
    ASSERT_TRUE(waitToSee("red green"));
  }
  EXPECT_EQ(failures, 0);
}

TEST_F(Film, StandsUprightAlsoWhenAFrontCameraHasMirroredIt) {
  ffmpeg("-f lavfi -i color=0x00ff00:64x64:25:0.1,drawbox=h=32:c=red:t=fill -preset ultrafast " +
         folder.filePath("lying.mp4"));
  const QByteArray film = files::read(folder.filePath("lying.mp4")).value();
  const auto matrix = [](const char* x, const char* y) {
    return QByteArray::fromHex(x + QByteArray(24, '0') + y + QByteArray(24, '0') + "40000000");
  };
  const char *const same = "00010000", *const reversed = "ffff0000";
  for (const auto& [x, y, colors] : {std::tuple{reversed, same, "redgreen"}, {same, reversed, "greenred"}}) {
    QByteArray mirrored = film;
    const qsizetype place = film.lastIndexOf(matrix(same, same));
    ASSERT_GE(place, 0);
    files::writeAtomically(folder.filePath("front.mp4"), mirrored.replace(place, 36, matrix(x, y)));
    const QImage picture = film_file::thumbnail(folder.filePath("front.mp4"), {64, 64});
    EXPECT_EQ(nameOf(picture.pixelColor(32, 10)) + nameOf(picture.pixelColor(32, 54)), colors);
  }
}

// As recent phones record them.
TEST_F(Film, ForBrightScreensHasItsUsualColours) {
  const QColor skin(0xc0, 0x90, 0x70), sky(0x50, 0x80, 0xc0);
  for (const char* curve : {"arib-std-b67", "smpte2084"}) {
    const QString path = folder.filePath("bright.mp4");
    ffmpeg(QString("-f lavfi -i color=%1:64x64:25:0.1,drawbox=w=32:c=%2:t=fill -frames:v 1 -vf "
                   "scale=out_color_matrix=bt709:out_range=tv,format=yuv444p,"
                   "zscale=min=709:pin=709:tin=709:rin=limited:m=2020_ncl:p=2020:t=%3:npl=203,format=yuv420p "
                   "-c:v libx264 -qp 5 -colorspace bt2020nc -color_primaries bt2020 -color_trc %3 ")
               .arg(sky.name(), skin.name(), curve) +
           path);
    const QImage picture = film_file::thumbnail(path, {64, 64});
    for (const auto& [x, is] : {std::pair{16, skin}, std::pair{48, sky}}) {
      const QColor seen = picture.pixelColor(x, 32);
      EXPECT_LT(std::abs(seen.red() - is.red()) + std::abs(seen.green() - is.green()) +
                    std::abs(seen.blue() - is.blue()),
                40)
          << curve << ' ' << seen.name().toStdString();
    }
  }
}

// A browser writes neither the length nor an index, and no picture while nothing moves.
TEST_F(Film, ARecordedScreenCanBeSoughtAndThenStandsStillUntilItChanges) {
  const QString path = folder.filePath("screen.webm");
  ffmpeg(
      "-f lavfi -i color=0xff0000:180x320:25:2[a];color=0x00ff00:180x320:25:1[b];[a][b]concat,mpdecimate "
      "-vsync vfr -c:v libx264 -preset ultrafast -pix_fmt yuv420p -live 1 -f matroska " +
      path);
  player.open(path);
  ASSERT_TRUE(waitToSee("red red"));
  player.seek(2.5);
  ASSERT_TRUE(waitToSee("green green"));
  player.seek(1);
  EXPECT_TRUE(waitToSee("red red"));
  player.play();
  EXPECT_TRUE(waitToSee("green green"));
}

TEST_F(Film, ThatIsPausedCanBeReadAsSoonAsItsWindowIsLarger) {
  const auto waitForWidth = [this](int pixels) {
    return BuiltProgram::waitUntil([&] {
      driver.picture(1);
      return player.view()->picture().width() == pixels;
    });
  };
  player.view()->setFrame({0, 0, 45, 80});
  player.open(makeFilm(1));
  ASSERT_TRUE(waitForWidth(45));
  bool isSought = false;
  player.seek(0.6, [&](bool isFinished) { isSought = isFinished; });
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return isSought; }));
  player.view()->setFrame({0, 0, 90, 160});
  EXPECT_TRUE(waitForWidth(90));
  EXPECT_EQ(shown(), "red blue");
  EXPECT_NEAR(player.currentTime(), 0.6, 0.01);
}

TEST_F(Film, MusicThatBeginsQuietlyHasItsLengthAlsoWhereTheFileDoesntTellIt) {
  for (const char* name : {"plain.aac", "plain.mp3"}) {
    const QString path = folder.filePath(name);
    ffmpeg("-f lavfi -i anoisesrc=d=8,volume=0:enable=lt(t\\,4) -write_xing 0 -q:a 4 " + path);
    EXPECT_NEAR(film_file::facts(path).value().duration, 8, 0.1) << name;
  }
}

TEST_F(Film, WhatIsNoneFailsOnce) {
  if (!isAloneInProcess()) return;
  const QString good = makeFilm(0.2);
  const QByteArray film = files::read(good).value();
  ffmpeg("-f lavfi -i sine=d=1 " + folder.filePath("unheard.mp3"));
  QByteArray huge = ffmpeg("-f lavfi -i color=s=272x272 -frames 1 -c:v mjpeg -f avi -");
  huge.replace(QByteArray::fromHex("01100110"), QByteArray::fromHex("27102710"));  // 10000 x 10000
  huge.replace(QByteArray::fromHex("1001000010010000"), QByteArray::fromHex("1027000010270000"));
  const std::pair<QString, QByteArray> made[] = {{"empty.mp4", ""},
                                                 {"huge.avi", huge},
                                                 {"cut.mp4", film.left(film.size() / 2)},
                                                 {"text.mp4", "Not a film at all."},
                                                 {"list.mp4", "ffconcat version 1.0\nfile lying.mp4\n"}};
  for (const auto& [name, data] : made) files::writeAtomically(folder.filePath(name), data);
  for (const char* name :
       {"empty.mp4", "cut.mp4", "text.mp4", "list.mp4", "huge.avi", "missing.mp4", "unheard.mp3"}) {
    failures = 0;
    EXPECT_TRUE(film_file::thumbnail(folder.filePath(name), {80, 80}).isNull()) << name;
    player.open(folder.filePath(name));
    player.play();
    driver.advance(0.1);
    EXPECT_EQ(failures, 1) << name;
    EXPECT_FALSE(player.isPlaying());
  }
}

TEST_F(Film, ThatIsCutInItsMiddleComesToAnEnd) {
  ffmpeg("-f lavfi -i testsrc2=d=1 -preset ultrafast -movflags faststart " + folder.filePath("whole.mp4"));
  const QByteArray film = files::read(folder.filePath("whole.mp4")).value();
  files::writeAtomically(folder.filePath("cut.mp4"), film.left(film.size() / 2));
  player.open(folder.filePath("cut.mp4"));
  player.play();
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return ends + failures == 1; }));
}

TEST_F(Film, MusicIsHeardFromWhereItWasSoughtAndAFilmOutlivesTheSoundServer) {
  if (!isAloneInProcess()) return;
  SoundServer server;
  ffmpeg("-f lavfi -i sine=f=450:d=1,volume=4 " + folder.filePath("song.mp3"));
  const auto microphone = std::make_shared<AudioRecorder>(folder.filePath("heard.caf"));
  ASSERT_TRUE(microphone->record(600));
  player.open(folder.filePath("song.mp3"));
  ASSERT_TRUE(
      BuiltProgram::waitUntil([&] { return microphone->currentTime() > 0 && player.duration() > 0; }));
  player.seek(0.5);
  player.play();
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return ends == 1 && microphone->averagePower() < -60; }));
  microphone->pause();
  microphone->stop();
  EXPECT_NEAR(secondsOfPitch(PcmSound::read(microphone->path()).value(), 450), 0.5, 0.09);

  const QString path = makeFilm(1);
  player.open(path);
  player.play();
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return player.currentTime() > 0.1 || ends == 2; }));
  server.kill();
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return ends + failures == 2; }));
  player.open(path);
  EXPECT_TRUE(waitToSee("red green"));
}

TEST_F(Film, SoundKeepsToThePicturesAfterTheMachineWasBusy) {
  if (!isAloneInProcess()) return;
  const SoundServer server;
  const QString path = folder.filePath("lesson.mp4");
  ffmpeg("-f lavfi -i testsrc2=d=3 -f lavfi -i sine=f=450:d=3,volume=4 -preset ultrafast " + path);
  const auto microphone = std::make_shared<AudioRecorder>(folder.filePath("heard.caf"));
  ASSERT_TRUE(microphone->record(600));
  player.open(path);
  player.play();
  ASSERT_TRUE(
      BuiltProgram::waitUntil([&] { return microphone->currentTime() > 0 && player.currentTime() > 0.3; }));
  QThread::sleep(1);
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return ends == 1 && microphone->averagePower() < -60; }));
  microphone->pause();
  microphone->stop();
  EXPECT_LT(secondsOfPitch(PcmSound::read(microphone->path()).value(), 450), 2.6) << "the rest came too late";
}

TEST_F(Film, LipsAndWordsGoTogetherAlsoWithWirelessHeadphones) {
  if (!isAloneInProcess()) return;
  const SoundServer server;
  outputOf("pactl", {"load-module", "module-tunnel-sink", "server=" + qEnvironmentVariable("PULSE_SERVER"),
                     "sink=t", "sink_name=far", "latency_msec=500"});
  outputOf("pactl", {"set-default-sink", "far"});
  const QString path = folder.filePath("talk.mp4");
  ffmpeg(
      "-f lavfi -i color=red:90x160:25:6,drawbox=c=blue:t=fill:enable=gte(t\\,4) "
      "-f lavfi -i sine=f=450:d=6,volume=4,volume=0:enable=lt(t\\,4) -preset ultrafast " +
      path);
  const auto microphone = std::make_shared<AudioRecorder>(folder.filePath("heard.caf"));
  ASSERT_TRUE(microphone->record(600));
  player.open(path);
  player.play();
  ASSERT_TRUE(waitToSee("blue blue"));
  const double seen = microphone->currentTime();
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return ends == 1; }));
  microphone->pause();
  microphone->stop();
  PcmSound before = PcmSound::read(microphone->path()).value(), after = before;
  const auto bytes = [&](double seconds) { return qsizetype(seconds * before.rate) * before.bytesInFrame(); };
  after.samples = after.samples.mid(bytes(seen), bytes(0.3));
  before.samples.truncate(bytes(seen));
  EXPECT_LT(secondsOfPitch(before, 450), 0.2) << "the words came first";
  EXPECT_GT(secondsOfPitch(after, 450), 0.1) << "the lips moved first";
}

TEST_F(Film, IsHeardAlsoWhenItsBestSoundIsOfAnUnknownKind) {
  if (!isAloneInProcess()) return;
  const SoundServer server;
  const QString path = folder.filePath("phone.mp4");
  ffmpeg("-f lavfi -i sine=d=0.5 -map 0 -map 0 -c:a aac -b:a:0 32k -b:a:1 128k -disposition:a default " +
         path);
  QByteArray film = files::read(path).value();
  film.replace(film.lastIndexOf("mp4a"), 4, "apac").replace(film.lastIndexOf("esds"), 4, "dapa");
  files::writeAtomically(path, film);
  player.open(path);
  player.play();
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return ends + failures == 1; }));
  EXPECT_EQ(ends, 1);
}

TEST_F(Film, MusicOfAnAbsurdRateEndsWithoutFillingTheMemory) {
  if (!isAloneInProcess()) return;
  const SoundServer server;
  QByteArray wave = ffmpeg("-f lavfi -i sine=r=8000:d=0.5 -c:a pcm_u8 -f wav -");
  for (const quint32 rate : {1u, 499'999'999u}) {
    qToLittleEndian(rate, wave.data() + 24);
    files::writeAtomically(folder.filePath("odd.wav"), wave);
    ends = failures = 0;
    player.open(folder.filePath("odd.wav"));
    player.play();
    ASSERT_TRUE(BuiltProgram::waitUntil([&] { return ends + failures == 1; })) << rate;
  }
}

TEST_F(Film, KeepsTheScreenSaverAwayWhileItPlays) {
  if (!isAloneInProcess()) return;  // Qt keeps to the bus that it has found first
  DesktopBus& bus = DesktopBus::shared();
  ScreenSaver desktop;
  if (!bus.isThere || !bus.connection.registerVirtualObject("/org/freedesktop/ScreenSaver", &desktop) ||
      !bus.connection.registerService("org.freedesktop.ScreenSaver"))
    GTEST_SKIP() << "no dbus-daemon";
  const auto isAsked = [&](quint32 times, size_t wishes) {
    return BuiltProgram::waitUntil([&] { return desktop.last == times && desktop.wishes.size() == wishes; });
  };
  player.open(makeFilm(1));
  player.play();
  EXPECT_TRUE(isAsked(1, 1));
  player.pause();
  EXPECT_TRUE(isAsked(1, 0));
  player.play();
  player.pause();  // before the desktop has answered
  EXPECT_TRUE(isAsked(2, 0));
  player.play();
  EXPECT_TRUE(BuiltProgram::waitUntil([&] { return ends == 1; }));
  EXPECT_TRUE(isAsked(3, 0));
}

TEST_F(Film, ThePlayerScreenPausesAndLeavesAtTheEnd) {
  const auto host = std::make_shared<ViewController>();
  driver.show(host);
  const auto screen = std::make_shared<MoviePlayerViewController>(makeFilm(6));
  host->presentViewController(screen, true);
  driver.advance(1);
  EXPECT_TRUE(screen->player().isPlaying());
  driver.key(Qt::Key_Space);
  EXPECT_FALSE(screen->player().isPlaying());
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return !screen->player().view()->picture().isNull(); }));
  driver.key(Qt::Key_Right);
  EXPECT_TRUE(driver.shows("00:05") && driver.shows("-00:01"));
  driver.advance(0.3);
  driver.keepPicture("movie-player");
  driver.tap({22, 544});
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return screen->isBeingDismissed(); }));
  driver.advance(1);

  host->presentViewController(std::make_shared<MoviePlayerViewController>(folder.filePath("gone.mp4")),
                              false);
  driver.advance(1);
  EXPECT_TRUE(driver.shows("无法播放此文件"));
  driver.tapText("完成");
  driver.advance(1);
  EXPECT_FALSE(host->presentedViewController());
}
