#include "chat/input/voice/voice_recording.h"

#include "chat/input/input_bar.h"
#include "chat/input/voice/record_indicate_view.h"
#include "chat/input/voice/record_view.h"
#include "chat/input/voice/zhe_zhao_ceng.h"
#include "platform/base/clock.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/views/motion/animation.h"
#include "platform/views/touches/touch.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/navigation/sb_navigation_controller.h"

#include <cmath>

namespace {

constexpr double kShortestTouch = 0.1, kMeterInterval = 0.2;

void resetCanDragBack(ViewController* stack, bool can) {
  if (auto* dragged = dynamic_cast<SBNavigationController*>(stack)) dragged->resetCanDragBack(can);
}

}  // namespace

std::shared_ptr<VoiceRecording> VoiceRecording::withBar(ViewController& screen, InputBar& bar) {
  const std::shared_ptr<VoiceRecording> made(new VoiceRecording(screen, bar));
  VoiceRecording* const self = made.get();
  self->events_.audioRecorderDidFinishRecording = [self] { self->tidyUp(); };
  self->events_.audioRecorderBeginInterruption = [self] { self->stopRecord(); };
  self->events_.audioRecorderSuccWithPath = [self](const QString& path, int duration, quint32 audioId) {
    if (self->didRecord) self->didRecord(path, duration, audioId);
  };
  self->audio_->controller = delegateOf(self, &VoiceRecording::events_);
  return made;
}

VoiceRecording::~VoiceRecording() {
  if (zzc_) zzc_->removeFromSuperview();
  resetCanDragBack(stack_.lock().get(), true);
}

void VoiceRecording::recordButtonLongPress() {
  lateStop_.stop();
  if (willRecord) willRecord();
  if (!audio_->startRecord()) {
    tidyUp();
    AlertViewUtil::showAlertNoTitle(localized("启动录音失败"));
    return;
  }
  if (!zzc_) {
    zzc_ = std::make_shared<ZheZhaoCeng>();
    recordIndicateView_ = std::make_shared<RecordIndicateView>();
  }
  ViewController* const around = screen_.navigationController() ? screen_.navigationController() : &screen_;
  stack_ = weak(around);
  resetCanDragBack(around, false);
  recordIndicateView_->changeType(RecordIndicateView::kRecording);
  recordIndicateView_->updateVolums(0);
  zzc_->addSubview(recordIndicateView_);
  around->view()->addSubview(zzc_);
  bar_.recordButtonPressDown();
  audioLevelMeterTimer_ = Timer::repeating(kMeterInterval, [this] { updateAudioLevelMeter(); });
}

void VoiceRecording::updateAudioLevelMeter() {
  animate({kMeterInterval, 0, Curve::kLinear},
          [this] { recordIndicateView_->updateVolums(100 * std::pow(10, 0.04 * audio_->averagePower())); });
}

void VoiceRecording::stopRecord() {
  audio_->stopRecord();
  tidyUp();
}

void VoiceRecording::stopAndDeleteRecord() {
  audio_->stopAndDeleteRecord();
  tidyUp();
}

void VoiceRecording::tidyUp() {
  touch_ = nullptr;
  audioLevelMeterTimer_.stop();
  lateStop_.stop();
  bar_.recordButtonPressUp();
  resetCanDragBack(std::exchange(stack_, {}).lock().get(), true);
  if (!zzc_) return;
  recordIndicateView_->removeFromSuperview();
  zzc_->removeFromSuperview();
}

bool VoiceRecording::isOnIndicator(const Touch& touch) const {
  return recordIndicateView_->frame().contains(touch.location(zzc_.get()));
}

bool VoiceRecording::touchesBegan(Touch& touch) {
  if (touch_ || bar_.mode() != InputBar::kVoice || touch.view() != bar_.recordButton().get()) return false;
  touch_ = &touch;
  touchDownTime_ = Clock::shared().uptime();
  recordButtonLongPress();
  return true;
}

bool VoiceRecording::touchesMoved(Touch& touch) {
  if (touch_ != &touch) return false;
  const bool cancels = isOnIndicator(touch);
  if (cancels) {
    audio_->pauseRecord();
  } else {
    audio_->contineRecord();
  }
  recordIndicateView_->changeType(cancels ? RecordIndicateView::kCancel : RecordIndicateView::kRecording);
  return true;
}

bool VoiceRecording::touchesEnded(Touch& touch) {
  if (touch_ != &touch) return false;
  const double missing = kShortestTouch - (Clock::shared().uptime() - touchDownTime_);
  if (missing > 0) {
    tidyUp();
    lateStop_ = Timer::once(missing, [this] { audio_->stopRecord(); });
  } else if (isOnIndicator(touch)) {
    stopAndDeleteRecord();
  } else {
    stopRecord();
  }
  return true;
}

bool VoiceRecording::touchesCancelled(Touch& touch) {
  if (touch_ != &touch) return false;
  stopRecord();
  return true;
}
