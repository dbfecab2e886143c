#include "platform/base/files.h"
#include "platform/device/counterparts.h"
#include "platform/device/film/film_player.h"
#include "support/fuzzer.h"
#include "support/screen_driver.h"

namespace {

struct AnyFilm : testing::Test {
  // The same bytes every time.
  QByteArrayList made(const QStringList& outputs) {
    QString arguments = "-f lavfi -i testsrc2=s=48x32:r=10:d=0.4 -f lavfi -i sine=r=8000:d=0.4";
    for (const QString& output : outputs) {
      arguments += " -bitexact -threads 1 " + output.section(' ', 1) + ' ' +
                   folder.filePath(output.section(' ', 0, 0));
    }
    ffmpeg(arguments);
    QByteArrayList all;
    for (const QString& output : outputs)
      all += files::read(folder.filePath(output.section(' ', 0, 0))).value();
    return all;
  }

  // Reads it as a row does, then plays it, seeks and closes it at any moment.
  void tryOut(const QByteArray& bytes) {
    const QString path = folder.filePath("film");
    if (QFile file(path); file.open(QIODevice::WriteOnly)) file.write(bytes);
    const auto facts = film_file::facts(path);
    const QImage thumbnail = film_file::thumbnail(path, {80, 80});
    EXPECT_LE(std::max(thumbnail.width(), thumbnail.height()), 80);
    EXPECT_TRUE(thumbnail.isNull() || (facts && !facts->size.isEmpty()));
    if (facts) {
      ++understood;
      EXPECT_TRUE(std::isfinite(facts->duration) && facts->duration >= 0);
      EXPECT_TRUE(facts->hasSound || !facts->size.isEmpty());
      EXPECT_TRUE(QList({0, 90, 180, 270}).contains(facts->rotation));
    }

    int readies = 0, failures = 0, seeks = 0;
    const auto events = std::make_shared<FilmPlayerDelegate>(
        FilmPlayerDelegate{.didBecomeReady = [&] { ++readies; }, .didFail = [&] { ++failures; }});
    FilmPlayer player;
    player.delegate = events;
    player.view()->setFrame({0, 0, 90, 160});
    phone.show(player.view());
    const auto waitUntil = [&](const std::function<bool()>& condition) {
      EXPECT_TRUE(BuiltProgram::waitUntil([&] { return phone.settle(), condition(); }));
    };
    player.open(path);
    player.play();
    waitUntil(
        [&] { return !player.isPlaying() || player.currentTime() > 0.02 || player.duration() <= 0.02; });
    player.seek(player.duration() * fuzzer.oneOf({0.0, 0.5, 1.0, 2.0}), [&](bool) { ++seeks; });
    waitUntil([&] { return phone.clock.advance(0.4), seeks > 0; });
    EXPECT_TRUE(player.currentTime() >= 0 && player.currentTime() <= player.duration());
    phone.picture(1);
    player.close();
    phone.settle();
    player.view()->removeFromSuperview();
    EXPECT_EQ(seeks, 1);
    EXPECT_TRUE(readies <= bool(facts) && failures <= 1 && readies + failures > 0)
        << readies << ' ' << failures;
  }
  void tryOutDamaged(const QByteArrayList& sound, int rounds) {
    for (int round = 0; round < Fuzzer::rounds(rounds) && !HasFailure(); ++round) {
      SCOPED_TRACE(round);
      tryOut(fuzzer.damaged(fuzzer.oneOf(sound)));
    }
    EXPECT_GT(understood, rounds / 5);
  }

  ScreenDriver phone;
  QTemporaryDir folder;
  Fuzzer fuzzer;
  int understood = 0;
};

}  // namespace

TEST_F(AnyFilm, HasAThumbnailWithinTheLimitAndPlaysOrFailsOnce) {
  useNoSoundServer();
  tryOutDamaged(made({"a.mp4 -c:v libx264 -preset ultrafast -movflags faststart",
                      "a.mov -c:v mpeg4 -an -aspect 3", "a.mkv -c:v mpeg4 -c:a flac",
                      "a.avi -c:v mjpeg -c:a pcm_u8", "a.flv -an", "a.mpg -an -r 25", "a.wmv -an"}),
                30);
}

TEST_F(AnyFilm, ThatIsOnlySoundPlaysOrFailsOnce) {
  if (!isAloneInProcess()) return;
  const SoundServer server;
  tryOutDamaged(made({"a.wav -vn -c:a pcm_u8", "a.aiff -vn", "a.mp3 -vn", "a.m4a -vn -movflags faststart",
                      "a.flac -vn", "a.caf -vn", "a.wma -vn -b:a 32k"}),
                20);
}
