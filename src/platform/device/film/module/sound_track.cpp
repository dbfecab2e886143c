#include "platform/device/film/module/sound_track.h"

#include "platform/device/sound/module/chosen_device.h"

extern "C" {
#include <libswresample/swresample.h>
}

#include <QScopeGuard>

namespace {
constexpr int kRate = 48000;
constexpr int kBytesInFrame = 4;
constexpr int kBytesInSecond = kRate * kBytesInFrame;
constexpr int kLatencyMilliseconds = 150;
constexpr double kLate = 0.1;          // seconds
constexpr int kLooksTooEarly = 20;     // at the delay, which the sound server doesn't know yet
constexpr int kLooks = 30;             // some of the others find an old answer, and the delay too long
constexpr double kUnnoticed = 0.05;    // seconds between lips and words
constexpr double kLongestDelay = 1;    // seconds; one that seems longer is a sound server that doesn't answer
constexpr double kLongestLeadIn = 30;  // seconds of silence before a sound that begins late
// Beyond these, converting one frame would take gigabytes.
constexpr int kHighestRate = 768000;
constexpr qint64 kLongestFrame = 120;  // seconds
}  // namespace

SoundTrack::~SoundTrack() { stop(); }

void SoundTrack::play(double seconds) {
  stop();
  const QAudioDevice device = chosenDevice(QAudioDevice::Output);
  if (device.isNull()) return;
  const bool isNew = !reader_;
  if (isNew && !reader_.emplace(path_).decodeSound()) return reader_.reset();
  if (!isNew || seconds > 0) reader_->seek(seconds);
  beginAt({seconds});

  QAudioFormat format;
  format.setSampleRate(kRate);
  format.setChannelCount(2);
  format.setSampleFormat(QAudioFormat::Int16);
  if (!isOpen()) open(ReadOnly | Unbuffered);
  sink_.reset(new QAudioSink(device, format));
  givenBefore_ = 0;
  sink_->start(this);
  begun_ = heardFrom(seconds);
}

FilmTime SoundTrack::heardFrom(double seconds) const {
  FilmTime time{seconds, true};
  time.delay(delay_);
  return time;
}

void SoundTrack::beginAt(const FilmTime& time) {
  begun_ = time;
  start_ = time.seconds;
  givenBefore_ += std::exchange(given_, 0);
  looks_ = 0;
  leastChange_ = kLongestDelay;
  samples_.clear();
}

void SoundTrack::stop() {
  sink_.reset();
  swr_free(&converter_);
  samples_.clear();
  heard_ = QDeadlineTimer::Forever;
}

double SoundTrack::findDelay() {
  if (!isPlaying() || looks_ == kLooks || ++looks_ <= kLooksTooEarly) return 0;
  const double played = double(sink_->processedUSecs()) / 1e6 - double(givenBefore_) / kBytesInSecond;
  leastChange_ = std::min(leastChange_, begun_.now() - begun_.seconds - played);
  if (looks_ < kLooks || std::abs(leastChange_) < kUnnoticed || leastChange_ == kLongestDelay) return 0;
  const double before = std::exchange(delay_, std::clamp(delay_ + leastChange_, 0.0, kLongestDelay));
  begun_.delay(delay_ - before);
  return delay_ - before;
}

qint64 SoundTrack::bytesAvailable() const { return heard_.isForever() ? kBytesInSecond : samples_.size(); }

qint64 SoundTrack::readData(char* data, qint64 size) {
  // The loudspeaker has run out of samples when the machine was busy.
  const double now = begun_.now(), given = begun_.seconds + double(given_) / kBytesInSecond;
  if (hasPictures_ && heard_.isForever() && now > given + kLate) beginAt(heardFrom(now + delay_));
  while (samples_.size() < size && heard_.isForever()) {
    if (!decodeNext())
      heard_.setRemainingTime((sink_->bufferSize() + size) * 1000 / kBytesInSecond + kLatencyMilliseconds);
  }
  size = std::min(size, qint64(samples_.size()));
  std::copy_n(samples_.constData(), size, data);
  samples_.remove(0, size);
  given_ += size;
  return size;
}

bool SoundTrack::decodeNext() {
  if (!reader_->next()) return false;
  AVFrame& from = reader_->frame();
  if (from.sample_rate > kHighestRate || from.nb_samples > kLongestFrame * from.sample_rate) return false;
  AVFrame* to = av_frame_alloc();
  const auto release = qScopeGuard([&] { av_frame_free(&to); });
  if (!converter_) converter_ = swr_alloc();
  if (!to || !converter_) return false;
  if (from.ch_layout.order == AV_CHANNEL_ORDER_UNSPEC)
    av_channel_layout_default(&from.ch_layout, from.ch_layout.nb_channels);
  av_channel_layout_default(&to->ch_layout, 2);
  to->format = AV_SAMPLE_FMT_S16;
  to->sample_rate = kRate;
  if (swr_convert_frame(converter_, to, &from) < 0) {
    swr_free(&converter_);  // the format has changed: the next frame gets a new one
    return true;
  }

  QByteArray samples(reinterpret_cast<const char*>(to->data[0]), qsizetype(to->nb_samples) * kBytesInFrame);
  if (start_) {
    const qsizetype lead =
        qRound64(std::clamp(reader_->time() - *start_, -kLongestLeadIn, kLongestLeadIn) * kRate) *
        kBytesInFrame;
    samples = lead < 0 ? samples.mid(-lead) : QByteArray(lead, '\0') + samples;
    if (!samples.isEmpty()) start_.reset();
  }
  samples_ += samples;
  return true;
}
