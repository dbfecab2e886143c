#include "platform/device/sound/audio_recorder.h"

#include "platform/base/delegate.h"

#include <QFile>
#include <QtEndian>

namespace {

// What is sent of it is written anew, so nobody waits until the disk has the recording for good.
bool writeRecording(const QString& path, const QByteArray& data) {
  QFile file(path);
  if (file.open(QIODevice::WriteOnly) && file.write(data) == data.size() && file.flush()) return true;
  file.remove();
  return false;
}

}  // namespace

bool AudioRecorder::record(double longestSeconds) {
  if (state_ == State::kDraining || state_ == State::kEnded) return false;
  if (state_ == State::kNew) {
    SoundHardware* const hardware = SoundHardware::current();
    if (!hardware) return false;
    const auto lost = [this] {
      if (state_ == State::kDraining) return end();
      input_.reset();
      lifetime_.renew();
      const auto held = shared_from_this();
      ask(delegate, &AudioRecorderDelegate::beginInterruption, *this);
    };
    input_ =
        hardware->listen(sound_.rate, lifetime_.onMain([this](const QByteArray& samples) { hear(samples); }),
                         lifetime_.onMain(lost));
    if (input_ && !writeRecording(path_, sound_.toCaf())) input_.reset();
  }
  if (!input_) return false;
  mostBytes_ = qRound64(longestSeconds * sound_.rate) * sound_.bytesInFrame();
  state_ = State::kRecording;
  return true;
}

void AudioRecorder::hear(const QByteArray& samples) {
  if (state_ != State::kRecording && state_ != State::kDraining) return;
  sound_.samples += samples;
  if (sound_.samples.size() < mostBytes_) return;
  sound_.samples.truncate(mostBytes_);
  end();
}

void AudioRecorder::pause() {
  if (isRecording()) state_ = State::kPaused;
}

void AudioRecorder::stop() {
  if (state_ == State::kNew || state_ == State::kDraining) return;
  if (!isRecording() || !input_) return end();
  state_ = State::kDraining;
  draining_ = shared_from_this();
  input_->drain(lifetime_.onMain([this] { end(); }));
}

bool AudioRecorder::deleteRecording() {
  isDeleted_ = true;
  if (state_ != State::kNew) end();
  return QFile::remove(path_) || !QFile::exists(path_);
}

void AudioRecorder::end() {
  if (std::exchange(state_, State::kEnded) == State::kEnded) return;
  lifetime_.renew();
  input_.reset();
  const bool isWritten = isDeleted_ || writeRecording(path_, sound_.toCaf());
  runOnMain([self = shared_from_this(), isWritten] {
    ask(self->delegate, &AudioRecorderDelegate::didFinishRecording, *self, isWritten);
  });
  draining_.reset();
}

double AudioRecorder::averagePower() const {
  const qsizetype heard = sound_.samples.size() / 2;
  const qsizetype count = std::min<qsizetype>(heard, sound_.rate / 10);
  if (!isRecording() || count == 0) return kSilence;
  double sum = 0;
  for (qsizetype i = heard - count; i < heard; ++i) {
    sum += std::pow(qFromLittleEndian<qint16>(sound_.samples.constData() + 2 * i) / 32768.0, 2);
  }
  return sum > 0 ? std::max(kSilence, 10 * std::log10(sum / double(count))) : kSilence;
}
