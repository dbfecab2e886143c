#pragma once

#include "platform/device/sound/pcm_sound.h"
#include "support/built_program.h"
#include "support/print_qt.h"

#include <gtest/gtest.h>

#include <csignal>
#include <QCoreApplication>
#include <QFileInfo>
#include <QTemporaryDir>
#include <QtEndian>

// Other people's programs, against which the device layer is tried.

// Runs it to its end and answers what it has written.
inline QByteArray outputOf(const QString& program, const QStringList& arguments) {
  QProcess process;
  process.start(program, arguments);
  EXPECT_TRUE(process.waitForFinished(120'000) && process.exitCode() == 0)
      << program.toStdString() << ": " << process.readAllStandardError().toStdString();
  return process.readAllStandardOutput();
}

inline QByteArray ffmpeg(const QString& arguments) {
  return outputOf("ffmpeg", QProcess::splitCommand("-v error -nostdin -y " + arguments));
}

// Qt looks for the sound server once in a process. True when this test is alone in its own; otherwise it has
// been run in one now.
inline bool isAloneInProcess() {
  const auto& all = *testing::UnitTest::GetInstance();
  if (all.test_to_run_count() == 1) return true;
  const auto* test = all.current_test_info();
  const QString filter = QString("--gtest_filter=%1.%2").arg(test->test_suite_name(), test->name());
  EXPECT_EQ(QProcess::execute(QCoreApplication::applicationFilePath(), {filter, "--gtest_brief=1"}), 0);
  return false;
}

inline void useNoSoundServer() { qputenv("PULSE_SERVER", "unix:/nonexistent"); }

// A sound server of the test's own, whose microphone hears its loudspeaker.
class SoundServer {
 public:
  SoundServer() {
    const QString socket = folder_.filePath("socket");
    auto environment = QProcessEnvironment::systemEnvironment();
    for (const char* name : {"HOME", "XDG_RUNTIME_DIR", "XDG_CONFIG_HOME"})
      environment.insert(name, folder_.path());
    environment.insert("DBUS_SESSION_BUS_ADDRESS", "disabled:");
    process_.setProcessEnvironment(environment);
    process_.start("pulseaudio", {"-n", "--daemonize=no", "--exit-idle-time=-1", "--use-pid-file=no",
                                  "--disable-shm", "-L", "module-null-sink sink_name=t norewinds=1", "-L",
                                  "module-remap-source master=t.monitor source_name=mic", "-L",
                                  "module-native-protocol-unix auth-anonymous=1 socket=" + socket});
    EXPECT_TRUE(BuiltProgram::waitUntil([&] { return QFileInfo::exists(socket); }));
    qputenv("PULSE_SERVER", "unix:" + socket.toUtf8());
    qputenv("PULSE_COOKIE", folder_.filePath("cookie").toUtf8());
  }
  ~SoundServer() { kill(); }

  void freeze() { ::kill(pid_t(process_.processId()), SIGSTOP); }
  void kill() {
    process_.kill();
    process_.waitForFinished();
  }

 private:
  QTemporaryDir folder_;
  QProcess process_;
};

// How long a tone of that pitch is heard, in steps of 20 ms.
inline double secondsOfPitch(const PcmSound& sound, double pitch) {
  const int step = sound.rate / 50;
  double seconds = 0;
  for (qsizetype from = 0; 2 * (from + step) <= sound.samples.size(); from += step) {
    double sine = 0, cosine = 0;
    for (int i = 0; i < step; ++i) {
      const double sample = qFromLittleEndian<qint16>(sound.samples.constData() + 2 * (from + i)) / 32768.0;
      sine += sample * std::sin(2 * M_PI * pitch * i / sound.rate);
      cosine += sample * std::cos(2 * M_PI * pitch * i / sound.rate);
    }
    if (2 * std::hypot(sine, cosine) / step > 0.15) seconds += 0.02;
  }
  return seconds;
}
