#include "platform/device/sound/audio_player.h"

#include "platform/base/delegate.h"

std::shared_ptr<AudioPlayer> AudioPlayer::withData(const QByteArray& file) {
  const auto sound = PcmSound::decode(file);
  return sound ? std::make_shared<AudioPlayer>(*sound) : nullptr;
}

bool AudioPlayer::play() {
  stop();
  if (SoundHardware* const hardware = SoundHardware::current()) {
    output_ = hardware->play(sound_, volume_, run_.onMain([this](bool isWhole) {
      const auto held = shared_from_this();
      stop();
      ask(delegate, &AudioPlayerDelegate::didFinishPlaying, *this, isWhole);
    }));
  }
  return isPlaying();
}

void AudioPlayer::stop() {
  run_.renew();
  output_.reset();
}

void AudioPlayer::setVolume(double volume) {
  volume_ = std::clamp(volume, 0.0, 1.0);
  if (output_) output_->setVolume(volume_);
}
