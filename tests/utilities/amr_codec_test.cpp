#include "utilities/amr_codec.h"

#include "support/fuzzer.h"
#include "support/test_sound.h"

#include <gtest/gtest.h>

#include <QProcess>
#include <QTemporaryDir>

namespace {

double pitchOf(const PcmSound& sound) {
  const auto* samples = reinterpret_cast<const qint16*>(sound.samples.constData());
  int waves = 0;
  bool isUp = false;
  for (qsizetype i = 0; i < sound.samples.size() / 2; ++i) {
    if (isUp ? samples[i] < -2000 : samples[i] > 2000) waves += isUp = !isUp;
  }
  return waves / sound.duration();
}

QByteArray outputOf(const QString& program, const QString& arguments, const QByteArray& input = {}) {
  QProcess process;
  process.start(program, arguments.split(' '));
  process.write(input);
  process.closeWriteChannel();
  EXPECT_TRUE(process.waitForFinished(120'000));
  EXPECT_EQ(process.exitCode(), 0) << process.readAllStandardError().toStdString();
  return process.readAllStandardOutput();
}

QByteArray inContainer(const QByteArray& amr) {
  QByteArray size(4, '\0');
  qToBigEndian(quint32(amr.size() - 6 + 8), size.data());
  return QByteArray::fromHex("00000018") + "ftyp3gp4" + QByteArray(12, '\0') + size + "mdat" + amr.mid(6) +
         "tail";
}

}  // namespace

TEST(Amr, ARecordingComesBackWithItsLengthAndPitchAlsoFromAnotherDecoder) {
  const QByteArray amr = amr::encodeWaveToAmr(TestSound::tone(3).toCaf());
  EXPECT_EQ(amr.size(), 6 + 32 * 150);
  EXPECT_EQ(amr.left(7), "#!AMR\n\x3c");
  const auto ours = PcmSound::decode(amr::decodeAmrToWave(amr));
  ASSERT_TRUE(ours);
  EXPECT_EQ(ours->samples.size(), 149 * 320);
  EXPECT_NEAR(pitchOf(*ours), 440, 10);
  EXPECT_EQ(amr::decodeAmrToWave(inContainer(amr)), amr::decodeAmrToWave(amr));

  const PcmSound theirs{.samples = outputOf("ffmpeg", "-v error -f amr -i - -f s16le -", amr)};
  EXPECT_DOUBLE_EQ(theirs.duration(), 3);
  EXPECT_NEAR(pitchOf(theirs), 440, 10);
}

TEST(Amr, NotesOfAnotherProgramArePlayedInEveryMode) {
  for (const char* mode : {"0", "4", "7"}) {
    const QByteArray amr =
        outputOf("sox", QString("-n -r 8000 -c 1 -C %1 -t amr-nb - synth 1 sine 500 vol 0.5").arg(mode));
    const auto sound = PcmSound::decode(amr::decodeAmrToWave(amr));
    ASSERT_TRUE(sound) << mode;
    EXPECT_NEAR(sound->duration(), 1, 0.05) << mode;
    EXPECT_NEAR(pitchOf(*sound), 500, 30) << mode;
  }
}

TEST(Amr, HeadersAndEdges) {
  const QByteArray amr = amr::encodeWaveToAmr(QByteArray(101 * 320 + 319, '\0'));
  EXPECT_EQ(amr::decodeAmrToWave(amr).left(48),
            "RIFF" + QByteArray::fromHex("287d0000") + "WAVEfmt " +
                QByteArray::fromHex("14000000 0100 0100 401f0000 803e0000 0200 1000 00000000") + "data" +
                QByteArray::fromHex("007d0000"));
  EXPECT_EQ(amr::encodeWaveToAmr(QByteArray(320, '\0')).size(), 38);
  EXPECT_TRUE(amr::encodeWaveToAmr(QByteArray(319, '\0')).isNull());
  for (const QByteArray& unreadable : {amr.left(38), amr.left(6), QByteArray("#!AMR\n\x44" + amr.mid(7))}) {
    EXPECT_EQ(amr::decodeAmrToWave(unreadable), unreadable);
  }
  EXPECT_TRUE(amr::decodeAmrToWave({}).isNull());
  EXPECT_TRUE(amr::decodeAmrToWave(QByteArray(100, 'x')).isNull());
  EXPECT_EQ(amr::skipCafHeader(TestSound::tone(1).toCaf()), 4092);
  EXPECT_EQ(amr::skipCafHeader(TestSound::tone(1).toCaf().replace("free", "chan")), 0);
}

TEST(Amr, DamagedFilesAreReadWithinTheirBounds) {
  const QByteArray caf = TestSound::tone(0.04).toCaf(),
                   amr = amr::encodeWaveToAmr(TestSound::tone(0.1).samples);
  const QByteArray seeds[] = {caf, amr, inContainer(amr)};
  Fuzzer fuzzer;
  for (int round = Fuzzer::rounds(600); round > 0; --round) {
    const QByteArray file = fuzzer.damaged(seeds[round % 3]);
    EXPECT_LE(amr::decodeAmrToWave(file).size(), 48 + file.size() * 25);
    EXPECT_LE(amr::skipCafHeader(file), file.size());
    if (round % 3 == 0) EXPECT_LE(amr::encodeWaveToAmr(file).size(), 6 + file.size() / 10);
    if (const auto sound = PcmSound::decode(file)) EXPECT_LE(sound->samples.size(), file.size());
  }
}
