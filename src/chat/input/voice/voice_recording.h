#pragma once

#include "chat/input/voice/audio_controller.h"

class InputBar;
class RecordIndicateView;
class Touch;
class ViewController;
class ZheZhaoCeng;

// Hold to talk: turns a finger on the bar's record button into a voice note. Meanwhile a mask keeps all other
// touches from the screen, and the indicator on it is where the note is thrown away. The screen owns this and
// passes it the touches. Main thread.
class VoiceRecording : public std::enable_shared_from_this<VoiceRecording> {
 public:
  static std::shared_ptr<VoiceRecording> withBar(ViewController& screen, InputBar& bar);
  ~VoiceRecording();

  std::function<void()> willRecord;
  std::function<void(const QString& path, int duration, quint32 audioId)> didRecord;

  bool isRecording() const { return audio_->recorderIsRecording(); }
  void stopRecord();  // it counts when it is long enough
  void stopAndDeleteRecord();

  // False for a touch that is none of its business.
  bool touchesBegan(Touch& touch);
  bool touchesMoved(Touch& touch);
  bool touchesEnded(Touch& touch);
  bool touchesCancelled(Touch& touch);

 private:
  VoiceRecording(ViewController& screen, InputBar& bar) : screen_(screen), bar_(bar) {}

  void recordButtonLongPress();
  bool isOnIndicator(const Touch& touch) const;
  void updateAudioLevelMeter();
  void tidyUp();

  ViewController& screen_;
  InputBar& bar_;
  const std::shared_ptr<AudioController> audio_ = std::make_shared<AudioController>();
  pAudioControllerDelegate events_;
  std::shared_ptr<ZheZhaoCeng> zzc_;
  std::shared_ptr<RecordIndicateView> recordIndicateView_;
  std::weak_ptr<ViewController> stack_;  // whose way back is switched off
  const Touch* touch_ = nullptr;         // only compared
  double touchDownTime_ = 0;
  Timer audioLevelMeterTimer_, lateStop_;
};
