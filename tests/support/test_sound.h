#pragma once

#include "platform/base/timer.h"
#include "platform/device/sound/sound_hardware.h"

#include <cmath>
#include <QtEndian>
#include <vector>

// Microphone and loudspeaker, for as long as this object exists. They go by the program's clock: the
// microphone hears a tone, and what is played ends after its length.
class TestSound : public SoundHardware {
 public:
  TestSound() { setStandIn(this); }
  ~TestSound() override { setStandIn(nullptr); }

  bool hasDevices = true;
  double pitch = 440;
  double loudness = 0.5;  // 0 to 1
  std::vector<PcmSound> played;

  static PcmSound tone(double seconds, double pitch = 440, double loudness = 0.5, int rate = 8000,
                       qint64 from = 0) {
    PcmSound sound{.rate = rate, .samples = QByteArray(2 * qRound(seconds * rate), '\0')};
    for (qint64 i = 0; i < sound.samples.size() / 2; ++i) {
      const double sample = loudness * 32767 * std::sin(2 * M_PI * pitch * double(from + i) / rate);
      qToLittleEndian(qint16(sample), sound.samples.data() + 2 * i);
    }
    return sound;
  }

  // Whatever runs loses its device.
  void unplug() {
    hasDevices = false;
    for (const auto& lose : std::exchange(losses_, {})) lose();
  }

 private:
  static constexpr double kStep = 0.01;

  struct Stream : Input, Output {
    void drain(std::function<void()> done) override { done(); }
    void setVolume(double) override {}
    Timer timer;
  };

  std::unique_ptr<Input> listen(int rate, std::function<void(const QByteArray&)> heard,
                                std::function<void()> lost) override {
    if (!hasDevices) return nullptr;
    auto stream = std::make_unique<Stream>();
    stream->timer = Timer::repeating(kStep, [this, rate, heard, count = std::make_shared<qint64>()] {
      const QByteArray samples = tone(kStep, pitch, loudness, rate, *count).samples;
      *count += samples.size() / 2;
      heard(samples);
    });
    losses_.push_back(lost);
    return stream;
  }
  std::unique_ptr<Output> play(const PcmSound& sound, double, std::function<void(bool)> ended) override {
    if (!hasDevices) return nullptr;
    played.push_back(sound);
    auto stream = std::make_unique<Stream>();
    stream->timer = Timer::once(sound.duration(), [ended] { ended(true); });
    losses_.push_back([ended] { ended(false); });
    return stream;
  }
  void playEffect(const PcmSound&) override {}

  std::vector<std::function<void()>> losses_;
};
