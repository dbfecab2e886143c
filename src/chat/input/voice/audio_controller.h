#pragma once

#include "platform/base/notification_center.h"
#include "platform/base/timer.h"
#include "platform/device/lifetime.h"
#include "platform/device/sound/audio_player.h"
#include "platform/device/sound/audio_recorder.h"
#include "platform/device/sound/audio_session.h"

#include <functional>
#include <optional>

struct pAudioControllerDelegate {
  std::function<void()> audioRecorderDidFinishRecording;  // however it has ended
  // A recording that is long enough: its path below the documents folder, whole seconds, its file id.
  std::function<void(const QString& path, int duration, quint32 audioId)> audioRecorderSuccWithPath;
  std::function<void()> audioRecorderBeginInterruption;
  std::function<void()> audioPlayerDidFinishPlaying;
  std::function<void()> audioPlayerBeginInterruption;
};

// Records voice notes and plays them, never both at once. A note is recorded as "ID.caf" in the account's
// folder "audio", travels as ".amr" and is played from a ".wav" that is decoded once. Made with
// std::make_shared; main thread.
class AudioController : public std::enable_shared_from_this<AudioController> {
 public:
  static constexpr double kLongest = 60;  // seconds; the recording then ends by itself

  AudioController();
  ~AudioController();

  // The full path of a note's AMR file, which is made when it is missing; null when it can't be, which the
  // user is told unless there is no recording at all. For a worker.
  static QString getAMRFile(const QString& path);

  std::weak_ptr<pAudioControllerDelegate> controller;

  // A recording that is under way is thrown away.
  bool startRecord();
  void stopRecord();
  bool stopAndDeleteRecord();
  void pauseRecord();
  bool contineRecord();
  bool recorderIsRecording() const { return recorderIsRecording_; }  // paused, too
  quint32 saveNameId() const { return saveNameId_; }
  double averagePower() const;  // dB

  // As soon as the file has been read. `didFail` comes when nothing can be heard, unless it was stopped.
  void playAudio(const QString& path, std::function<void()> didFail);
  void stopPlay();
  bool isPlaying() const { return audioPlayer_ && audioPlayer_->isPlaying(); }
  const QString& playingPath() const { return playingPath_; }  // as it was given

 private:
  void audioRecorderDidFinishRecording(AudioRecorder& recorder, bool successfully);
  bool play(const QString& path, const PcmSound& sound);
  void takeSession(AudioSession::Category category);
  void releaseSession();

  std::shared_ptr<AudioRecorder> audioRecorder_;
  AudioRecorderDelegate recorderEvents_;
  quint32 saveNameId_ = 0;
  bool recorderIsRecording_ = false;
  bool isRecordPause_ = false;

  Lifetime reading_;
  std::shared_ptr<AudioPlayer> audioPlayer_;
  AudioPlayerDelegate playerEvents_;
  QString playingPath_;
  Timer resetVolumeTimer_;
  Observation proximity_;
  bool ipodPlaying_ = false;

  std::optional<AudioSession::Category> categoryBeforeRecord_;
};
