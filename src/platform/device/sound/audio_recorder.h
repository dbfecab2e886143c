#pragma once

#include "platform/device/lifetime.h"
#include "platform/device/sound/sound_hardware.h"

class AudioRecorder;

struct AudioRecorderDelegate {
  // Once for a recording that began, and never inside stop(): the file is written, unless it was deleted.
  std::function<void(AudioRecorder&, bool successfully)> didFinishRecording;
  // The microphone has gone. What was heard stays, and stop() writes it.
  std::function<void(AudioRecorder&)> beginInterruption;
};

// Makes one recording, in mono, into a CAF file. Once stopped it comes to its end even when nobody holds it
// any more. Made with std::make_shared; main thread.
class AudioRecorder : public std::enable_shared_from_this<AudioRecorder> {
 public:
  static constexpr double kSilence = -160;  // dB

  explicit AudioRecorder(QString path, int rate = 8000) : path_(std::move(path)), sound_{.rate = rate} {}

  std::weak_ptr<AudioRecorderDelegate> delegate;
  const QString& path() const { return path_; }

  // Begins, or goes on after a pause; at that length in all it stops by itself. False without a microphone,
  // when the file can't be written, and after the end.
  bool record(double longestSeconds);
  void pause();
  void stop();
  // Stops, and leaves no file. False when the file stays.
  bool deleteRecording();

  bool isRecording() const { return state_ == State::kRecording; }
  double currentTime() const { return sound_.duration(); }
  // Not even noise was heard: the microphone is muted.
  bool isMute() const { return sound_.samples.count('\0') == sound_.samples.size(); }
  // Of the last tenth of a second, in dB: 0 is as loud as can be.
  double averagePower() const;

 private:
  enum class State { kNew, kRecording, kPaused, kDraining, kEnded };

  void hear(const QByteArray& samples);
  void end();

  const QString path_;
  PcmSound sound_;
  qsizetype mostBytes_ = 0;
  State state_ = State::kNew;
  bool isDeleted_ = false;
  std::unique_ptr<SoundHardware::Input> input_;
  std::shared_ptr<AudioRecorder> draining_;  // itself
  Lifetime lifetime_;
};
