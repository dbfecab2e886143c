#pragma once

#include "platform/device/lifetime.h"
#include "platform/device/sound/sound_hardware.h"

class AudioPlayer;

struct AudioPlayerDelegate {
  // Once for a play() that answered true, unless it was stopped; false when the loudspeaker has gone.
  std::function<void(AudioPlayer&, bool successfully)> didFinishPlaying;
};

// Plays plain samples to their very end. Other formats are for FilmPlayer. Main thread.
class AudioPlayer : public std::enable_shared_from_this<AudioPlayer> {
 public:
  // Of a CAF or WAVE file; null for anything else.
  static std::shared_ptr<AudioPlayer> withData(const QByteArray& file);
  explicit AudioPlayer(PcmSound sound) : sound_(std::move(sound)) {}

  std::weak_ptr<AudioPlayerDelegate> delegate;

  bool play();  // from the start; false without a loudspeaker
  void stop();
  bool isPlaying() const { return output_ != nullptr; }
  void setVolume(double volume);  // 0 to 1

 private:
  const PcmSound sound_;
  double volume_ = 1;
  std::unique_ptr<SoundHardware::Output> output_;
  Lifetime run_;
};
