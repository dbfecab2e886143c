#pragma once

#include "platform/device/sound/pcm_sound.h"

#include <functional>
#include <memory>

// Microphone and loudspeaker: the sound module, or a test's. Streams run while they exist. Main thread.
class SoundHardware {
 public:
  static constexpr char kName[] = "sound";

  struct Input {
    virtual ~Input() = default;
    // Calls when what has been said up to now has been heard.
    virtual void drain(std::function<void()> done) = 0;
  };
  struct Output {
    virtual ~Output() = default;
    virtual void setVolume(double volume) = 0;
  };

  virtual ~SoundHardware() = default;

  // Null without the module.
  static SoundHardware* current();
  static void setStandIn(SoundHardware* hardware);  // for tests; null gives it back

  // Both answer null when there is no such device.
  virtual std::unique_ptr<Input> listen(int rate, std::function<void(const QByteArray& monoSamples)> heard,
                                        std::function<void()> lost) = 0;
  // `ended` comes when the last sample has been heard, or with false when the device has gone.
  virtual std::unique_ptr<Output> play(const PcmSound& sound, double volume,
                                       std::function<void(bool isWhole)> ended) = 0;
  virtual void playEffect(const PcmSound& sound) = 0;  // returns at once
};
