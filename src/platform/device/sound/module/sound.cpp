#include "platform/device/modules.h"
#include "platform/device/sound/module/chosen_device.h"
#include "platform/device/sound/module/sound_line.h"
#include "platform/device/sound/sound_hardware.h"

#include <pulse/simple.h>
#include <atomic>
#include <QAudioSink>
#include <QAudioSource>
#include <QBuffer>
#include <QTimer>
#include <system_error>
#include <thread>

// Sound goes by the hardware's time, so the timers here are Qt's and not the program's.
namespace {

constexpr int kLatencyMilliseconds = 150;

QAudioFormat formatOf(int rate, int channels) {
  QAudioFormat format;
  format.setSampleRate(rate);
  format.setChannelCount(channels);
  format.setSampleFormat(QAudioFormat::Int16);
  return format;
}

class Microphone : public SoundHardware::Input {
 public:
  Microphone(const QAudioDevice& device, int rate) : source_(new QAudioSource(device, formatOf(rate, 1))) {}

  bool start(std::function<void(const QByteArray&)> heard, std::function<void()> lost) {
    QIODevice* const samples = source_->start();
    if (!samples || source_->error() != QAudio::NoError) return false;
    QObject::connect(samples, &QIODevice::readyRead, &connections_,
                     [samples, heard] { heard(samples->readAll()); });
    QObject::connect(source_.get(), &QAudioSource::stateChanged, &connections_, [lost](QAudio::State state) {
      if (state == QAudio::StoppedState) lost();
    });
    return true;
  }
  void drain(std::function<void()> done) override {
    QTimer::singleShot(kLatencyMilliseconds, &connections_, done);
  }

 private:
  SoundLine<QAudioSource> source_;
  QObject connections_;  // they end before the source does
};

class Loudspeaker : public SoundHardware::Output {
 public:
  Loudspeaker(const QAudioDevice& device, const PcmSound& sound)
      : sink_(new QAudioSink(device, formatOf(sound.rate, sound.channels))) {
    // PipeWire holds the very last samples back for a moment. Sounds would end with a click.
    samples_.setData(sound.samples + QByteArray(sound.rate / 10 * sound.bytesInFrame(), '\0'));
    samples_.open(QIODevice::ReadOnly);
  }

  bool start(std::function<void(bool)> ended) {
    sink_->start(&samples_);
    if (sink_->state() == QAudio::StoppedState) return false;
    const auto follow = [this, ended](QAudio::State state) {
      if (state == QAudio::StoppedState) ended(false);
      if (state != QAudio::IdleState || !samples_.atEnd()) return;
      // The sink is idle when it has taken the last samples, not when they have been heard.
      const auto buffered = int(sink_->format().durationForBytes(int(sink_->bufferSize())) / 1000);
      QTimer::singleShot(buffered + kLatencyMilliseconds, &connections_, [ended] { ended(true); });
    };
    QObject::connect(sink_.get(), &QAudioSink::stateChanged, &connections_, follow);
    follow(sink_->state());
    return true;
  }
  void setVolume(double volume) override { sink_->setVolume(volume); }

 private:
  QBuffer samples_;
  SoundLine<QAudioSink> sink_;
  QObject connections_;
};

class Sound : public SoundHardware {
  std::unique_ptr<Input> listen(int rate, std::function<void(const QByteArray&)> heard,
                                std::function<void()> lost) override {
    const QAudioDevice device = chosenDevice(QAudioDevice::Input);
    if (device.isNull()) return nullptr;
    auto microphone = std::make_unique<Microphone>(device, rate);
    return microphone->start(std::move(heard), std::move(lost)) ? std::move(microphone) : nullptr;
  }

  std::unique_ptr<Output> play(const PcmSound& sound, double volume,
                               std::function<void(bool)> ended) override {
    const QAudioDevice device = chosenDevice(QAudioDevice::Output);
    if (device.isNull()) return nullptr;
    auto loudspeaker = std::make_unique<Loudspeaker>(device, sound);
    loudspeaker->setVolume(volume);
    return loudspeaker->start(std::move(ended)) ? std::move(loudspeaker) : nullptr;
  }

  // Opening a line takes a while, and the window doesn't wait for a sound that comes unasked. One that comes
  // during another adds nothing.
  void playEffect(const PcmSound& sound) override {
    if (isEffectPlaying_.exchange(true)) return;
    try {
      std::thread([this, sound] { playAndWait(sound); }).detach();
    } catch (const std::system_error&) {
      isEffectPlaying_ = false;  // no thread is left
    }
  }

 private:
  void playAndWait(const PcmSound& sound) {
    const pa_sample_spec format{PA_SAMPLE_S16LE, uint32_t(sound.rate), uint8_t(sound.channels)};
    if (pa_simple* const line = pa_simple_new(nullptr, "YarrowenW", PA_STREAM_PLAYBACK, nullptr, "effect",
                                              &format, nullptr, nullptr, nullptr)) {
      pa_simple_write(line, sound.samples.constData(), size_t(sound.samples.size()), nullptr);
      pa_simple_drain(line, nullptr);
      pa_simple_free(line);
    }
    isEffectPlaying_ = false;
  }

  std::atomic<bool> isEffectPlaying_ = false;
};

}  // namespace

YARROWEN_MODULE(SoundHardware, Sound)
