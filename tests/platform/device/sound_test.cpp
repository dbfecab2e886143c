#include "platform/base/files.h"
#include "platform/base/manual_clock.h"
#include "platform/device/counterparts.h"
#include "platform/device/sound/audio_player.h"
#include "platform/device/sound/audio_recorder.h"
#include "platform/device/system_sound.h"
#include "support/fuzzer.h"
#include "support/test_sound.h"

#include <QTimer>

namespace {

struct Sound : testing::Test {
  Sound() {
    recorderEvents->didFinishRecording = [this](AudioRecorder&, bool isOk) {
      events += QString(isOk ? "recorded" : "not recorded") + (QFile::exists(path) ? "" : ", no file");
    };
    recorderEvents->beginInterruption = [this](AudioRecorder&) { events += "interrupted"; };
    playerEvents->didFinishPlaying = [this](AudioPlayer&, bool isOk) {
      events += isOk ? "played" : "not played";
    };
  }
  std::shared_ptr<AudioRecorder> recorder(const QString& file = {}) {
    const auto made = std::make_shared<AudioRecorder>(file.isEmpty() ? path : file);
    made->delegate = recorderEvents;
    return made;
  }
  std::shared_ptr<AudioPlayer> player(const PcmSound& sound) {
    const auto made = AudioPlayer::withData(sound.toCaf());
    made->delegate = playerEvents;
    return made;
  }
  bool waitFor(const QString& event) {
    return BuiltProgram::waitUntil([&] { return events.contains(event); });
  }

  QTemporaryDir folder;
  const QString path = folder.filePath("note.caf");
  std::shared_ptr<AudioRecorderDelegate> recorderEvents = std::make_shared<AudioRecorderDelegate>();
  std::shared_ptr<AudioPlayerDelegate> playerEvents = std::make_shared<AudioPlayerDelegate>();
  QStringList events;
};

}  // namespace

TEST_F(Sound, WhatIsPlayedIsRecordedBackToItsEnd) {
  if (!isAloneInProcess()) return;
  const SoundServer server;
  PcmSound melody = TestSound::tone(0.8, 450);
  melody.samples += TestSound::tone(0.2, 1000).samples;
  const auto microphone = recorder();
  const auto loudspeaker = player(melody);
  ASSERT_TRUE(microphone->record(60));
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return microphone->currentTime() > 0; }));
  ASSERT_TRUE(loudspeaker->play());
  ASSERT_TRUE(waitFor("played"));
  // A busy machine may still owe the microphone some of it.
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return microphone->averagePower() < -60; }));
  microphone->stop();
  ASSERT_TRUE(waitFor("recorded"));

  const PcmSound heard{.samples = ffmpeg("-i " + path + " -f s16le -")};
  EXPECT_EQ(heard.samples, PcmSound::read(path).value().samples);
  EXPECT_NEAR(secondsOfPitch(heard, 450), 0.8, 0.09);
  EXPECT_NEAR(secondsOfPitch(heard, 1000), 0.2, 0.05);

  ASSERT_TRUE(player({})->play());
  const auto nothing = player({});
  events.clear();
  ASSERT_TRUE(nothing->play());
  EXPECT_TRUE(waitFor("played"));
}

TEST_F(Sound, GoesByTheDevicesThatAreChosenAndMayBeUnplugged) {
  if (!isAloneInProcess()) return;
  const SoundServer server;
  const auto ask = [](const QString& words) { outputOf("pactl", words.split(' ')); };
  const auto isHeard = [this](const std::function<void()>& play) {
    const auto microphone = recorder();
    const auto hasHeard = [&](double seconds) {
      return BuiltProgram::waitUntil([&] { return microphone->currentTime() >= seconds; });
    };
    EXPECT_TRUE(microphone->record(60) && hasHeard(0.1));
    play();
    EXPECT_TRUE(hasHeard(2));
    microphone->stop();
    EXPECT_TRUE(waitFor("recorded"));
    events.clear();
    const QByteArray samples = PcmSound::read(path).value().samples;
    const auto* const first = reinterpret_cast<const qint16*>(samples.constData());
    return std::any_of(first, first + samples.size() / 2, [](qint16 sample) { return sample > 3000; });
  };
  const auto playMessage = [] { system_sound::play("msg"); };

  EXPECT_TRUE(isHeard(playMessage));
  ask("load-module module-null-sink sink_name=headset norewinds=1");
  ask("load-module module-remap-source master=headset.monitor source_name=headset_mic");
  ask("set-default-sink headset");
  ask("set-default-source headset_mic");
  ask("set-sink-mute t 1");
  const auto note = player(TestSound::tone(100));
  EXPECT_TRUE(isHeard([&] { EXPECT_TRUE(note->play()); }));
  note->stop();
  for (const char* module : {"1", "0"}) ask(QString("unload-module ") + module);
  EXPECT_TRUE(isHeard(playMessage));
}

TEST_F(Sound, AServerThatDiesEndsWhatRuns) {
  if (!isAloneInProcess()) return;
  SoundServer server;
  const auto microphone = recorder();
  const auto loudspeaker = player(TestSound::tone(100));
  ASSERT_TRUE(microphone->record(600) && loudspeaker->play());
  ASSERT_TRUE(BuiltProgram::waitUntil([&] { return microphone->currentTime() > 0; }));
  server.kill();
  ASSERT_TRUE(waitFor("interrupted") && waitFor("not played"));
  microphone->stop();
  ASSERT_TRUE(waitFor("recorded"));
  EXPECT_EQ(events.size(), 3);
  EXPECT_FALSE(loudspeaker->play());
  EXPECT_FALSE(recorder()->record(60));
}

TEST_F(Sound, IsStoppedAtAnyMomentAndNothingElseHappensMeanwhile) {
  if (!isAloneInProcess()) return;
  const SoundServer server;
  for (int round = 0; round < 4; ++round) {
    auto microphone = recorder();
    const auto loudspeaker = player(TestSound::tone(5));
    ASSERT_TRUE(microphone->record(600) && loudspeaker->play());
    for (int turn = 0; turn < round; ++turn) QCoreApplication::processEvents();
    const QObject other;
    bool hasHappened = false;
    QTimer::singleShot(0, &other, [&] { hasHappened = true; });
    loudspeaker->stop();
    microphone.reset();
    EXPECT_FALSE(hasHappened);
  }
}

TEST_F(Sound, WithoutAServerOrWithOneThatHangsNothingStarts) {
  if (!isAloneInProcess()) return;
  SoundServer server;
  server.freeze();
  for (const bool hangs : {true, false}) {
    SCOPED_TRACE(hangs);
    if (!hangs) useNoSoundServer();
    EXPECT_FALSE(recorder()->record(60));
    EXPECT_FALSE(QFile::exists(path));
    EXPECT_FALSE(player(TestSound::tone(1))->play());
    ManualClock::settle();
    EXPECT_EQ(events, QStringList());
  }
}

TEST_F(Sound, ARecordingPausesTellsItsLevelAndEndsAtItsLimit) {
  ManualClock clock;
  const TestSound sound;
  const auto microphone = recorder();
  ASSERT_TRUE(microphone->record(3));
  clock.advance(1.005);
  EXPECT_NEAR(microphone->averagePower(), -9.03, 0.1);
  microphone->pause();
  clock.advance(5);
  EXPECT_EQ(microphone->currentTime(), 1);
  EXPECT_EQ(microphone->averagePower(), AudioRecorder::kSilence);
  ASSERT_TRUE(microphone->record(3));
  clock.advance(5);
  microphone->stop();
  clock.advance(1);
  EXPECT_EQ(events, QStringList{"recorded"});
  EXPECT_EQ(PcmSound::read(path).value().duration(), 3);
  EXPECT_FALSE(microphone->record(10));
  EXPECT_FALSE(recorder(folder.filePath("missing/note.caf"))->record(3));
}

TEST_F(Sound, TheEndOfARecordingComesLaterAlsoWhenItIsDeletedOrDropped) {
  ManualClock clock;
  const TestSound sound;
  for (const bool isDeleted : {false, true}) {
    auto microphone = recorder();
    ASSERT_TRUE(microphone->record(60));
    clock.advance(2);
    microphone->stop();
    EXPECT_TRUE(!isDeleted || microphone->deleteRecording());
    microphone.reset();
    EXPECT_EQ(events, QStringList());
    clock.advance(1);
    EXPECT_EQ(std::exchange(events, {}), QStringList{isDeleted ? "recorded, no file" : "recorded"});
  }
}

TEST_F(Sound, FilesOfOtherProgramsAreReadAndDamagedOnesDoNoHarm) {
  const QByteArray samples = ffmpeg("-f lavfi -i sine=d=0.01:r=16000 -ac 2 -f s16le -");
  Fuzzer fuzzer;
  for (const char* name : {"a.wav", "a.caf"}) {
    ffmpeg("-f lavfi -i sine=d=0.01:r=16000 -ac 2 -c:a pcm_s16le " + folder.filePath(name));
    const QByteArray file = files::read(folder.filePath(name)).value();
    const PcmSound sound = PcmSound::decode(file).value();
    EXPECT_EQ(std::tuple(sound.rate, sound.channels, sound.samples), std::tuple(16000, 2, samples)) << name;
    for (int round = 0; round < Fuzzer::rounds(3000); ++round) {
      const QByteArray damaged = fuzzer.damaged(file).left(1 + fuzzer.below(200));
      EXPECT_LE(PcmSound::decode(damaged).value_or(PcmSound()).duration(), 0.1);
    }
  }
  EXPECT_FALSE(AudioPlayer::withData("#!AMR\n"));
}
