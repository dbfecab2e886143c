#include "platform/device/modules.h"
#include "platform/device/sound/module/sound_line.h"
#include "platform/device/sound/sound_hardware.h"

#include <QAudioSink>
#include <QAudioSource>
#include <QBuffer>
#include <QMediaDevices>
#include <QSoundEffect>
#include <QTimer>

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
  explicit Microphone(int rate) : source_(new QAudioSource(formatOf(rate, 1))) {}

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
  explicit Loudspeaker(const PcmSound& sound) : sink_(new QAudioSink(formatOf(sound.rate, sound.channels))) {
    samples_.setData(sound.samples);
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
    if (QMediaDevices::defaultAudioInput().isNull()) return nullptr;
    auto microphone = std::make_unique<Microphone>(rate);
    return microphone->start(std::move(heard), std::move(lost)) ? std::move(microphone) : nullptr;
  }

  std::unique_ptr<Output> play(const PcmSound& sound, double volume,
                               std::function<void(bool)> ended) override {
    if (QMediaDevices::defaultAudioOutput().isNull()) return nullptr;
    auto loudspeaker = std::make_unique<Loudspeaker>(sound);
    loudspeaker->setVolume(volume);
    return loudspeaker->start(std::move(ended)) ? std::move(loudspeaker) : nullptr;
  }

  void playEffect(const QString& name) override {
    QSoundEffect& effect = effects_[name];
    if (effect.source().isEmpty()) effect.setSource(QUrl("qrc:/sounds/" + name + ".wav"));
    effect.play();
  }

  std::map<QString, QSoundEffect> effects_;
};

}  // namespace

YARROWEN_MODULE(SoundHardware, Sound)
