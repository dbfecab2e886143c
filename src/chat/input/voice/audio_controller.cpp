#include "chat/input/voice/audio_controller.h"

#include "api/accountx.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "transfer/file_translation.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/amr_codec.h"
#include "utilities/files.h"
#include "utilities/text.h"

#include <QFileInfo>

namespace {

using Category = AudioSession::Category;

constexpr double kTooShort = 1;

QString withEnding(const QString& path, const char* ending) { return path.chopped(4) + ending; }

// None when there is nothing to be heard. For a worker: a long note takes a while to decode.
std::optional<PcmSound> soundOf(const QString& path) {
  if (!path.endsWith(".amr")) return PcmSound::read(path);
  if (const QString own = withEnding(path, ".caf"); files::fileExist(own)) return PcmSound::read(own);
  const QString wave = withEnding(path, ".wav");
  if (files::fileExist(wave)) return PcmSound::read(wave);
  const QByteArray sound = amr::decodeAmrToWave(files::read(path).value_or(QByteArray()));
  if (!sound.isEmpty()) files::writeAtomically(wave, sound);  // without room it is decoded anew each time
  return PcmSound::decode(sound);
}

}  // namespace

AudioController::AudioController() {
  recorderEvents_.didFinishRecording = [this](AudioRecorder& recorder, bool successfully) {
    audioRecorderDidFinishRecording(recorder, successfully);
  };
  recorderEvents_.beginInterruption = [this](AudioRecorder&) {
    ask(controller, &pAudioControllerDelegate::audioRecorderBeginInterruption);
  };
  playerEvents_.didFinishPlaying = [this](AudioPlayer&, bool successfully) {
    stopPlay();
    ask(controller, successfully ? &pAudioControllerDelegate::audioPlayerDidFinishPlaying
                                 : &pAudioControllerDelegate::audioPlayerBeginInterruption);
  };
}

AudioController::~AudioController() {
  if (recorderIsRecording_) stopAndDeleteRecord();
  stopPlay();
}

QString AudioController::getAMRFile(const QString& path) {
  const QString full = files::fullPathOfFile(path);
  if (!full.endsWith(".amr") && !full.endsWith(".caf")) return full;
  const QString amr = withEnding(full, ".amr");
  if (files::fileExist(amr)) return amr;
  const auto recording = files::read(withEnding(full, ".caf"));
  if (!recording) return {};
  const QByteArray data = amr::encodeWaveToAmr(*recording);
  if (!data.isEmpty() && files::writeAtomically(amr, data)) return amr;
  runOnMain([] { AlertViewUtil::showAlertNoTitle(localized("audioFileConvertFail")); });
  return {};
}

void AudioController::takeSession(Category category) {
  AudioSession& session = AudioSession::shared();
  if (!categoryBeforeRecord_) categoryBeforeRecord_ = session.category;
  session.category = category;
  session.isActive = true;
}

void AudioController::releaseSession() {
  if (!categoryBeforeRecord_) return;
  AudioSession::shared().category = *std::exchange(categoryBeforeRecord_, std::nullopt);
  AudioSession::shared().isActive = false;
}

// Recording.

bool AudioController::startRecord() {
  stopPlay();
  if (recorderIsRecording_ && !stopAndDeleteRecord()) return false;
  const QString folder = Accountx::absoluteRecvAudioPath();
  if (!files::createFolder(folder)) return false;
  saveNameId_ = FileTranslation::createFileId();
  audioRecorder_ = std::make_shared<AudioRecorder>(folder + '/' + QString::number(saveNameId_) + ".caf");
  audioRecorder_->delegate = delegateOf(this, &AudioController::recorderEvents_);
  isRecordPause_ = false;
  recorderIsRecording_ = audioRecorder_->record(kLongest);
  if (recorderIsRecording_) takeSession(Category::kPlayAndRecord);
  return recorderIsRecording_;
}

void AudioController::stopRecord() {
  if (!std::exchange(recorderIsRecording_, false)) return;
  audioRecorder_->stop();
  releaseSession();
}

bool AudioController::stopAndDeleteRecord() {
  if (!std::exchange(recorderIsRecording_, false)) return false;
  releaseSession();
  return audioRecorder_->deleteRecording();
}

void AudioController::pauseRecord() {
  if (!recorderIsRecording_ || !audioRecorder_->isRecording()) return;
  audioRecorder_->pause();
  isRecordPause_ = true;
}

bool AudioController::contineRecord() {
  return !std::exchange(isRecordPause_, false) || audioRecorder_->record(kLongest);
}

double AudioController::averagePower() const {
  return audioRecorder_ ? audioRecorder_->averagePower() : AudioRecorder::kSilence;
}

// The next recording may have begun already: each is judged by its own file, and only the newest ends
// anything.
void AudioController::audioRecorderDidFinishRecording(AudioRecorder& recorder, bool successfully) {
  if (&recorder == audioRecorder_.get()) {
    if (std::exchange(recorderIsRecording_, false)) releaseSession();
    ask(controller, &pAudioControllerDelegate::audioRecorderDidFinishRecording);
  }
  if (!successfully)
    return HPProgressHUD::showErrorWithStatus(localized("消息未能保存，请检查存储空间！"), 2);
  const QString path = recorder.path();
  if (!files::fileExist(path)) return;  // it was thrown away
  const bool isTooShort = recorder.currentTime() <= kTooShort;
  if (isTooShort || recorder.isMute()) {
    files::deleteFile(path);
    // Who has let go too early presses again at once, and would speak for nothing below a mask.
    HPProgressHUD::showWithMaskType(HPProgressHUD::Mask::kNone);
    return isTooShort ? HPProgressHUD::dismissWithError(localized("recordDurationTooShort"), 0.5)
                      : HPProgressHUD::dismissWithError(localized("没有录到声音，请检查麦克风！"), 2);
  }
  ask(controller, &pAudioControllerDelegate::audioRecorderSuccWithPath,
      QString(path).remove(files::applicationDocumentsDirectory()), int(recorder.currentTime()),
      QFileInfo(path).baseName().toUInt());
}

// Playing.

void AudioController::playAudio(const QString& path, std::function<void()> didFail) {
  stopPlay();
  if (text::isNullString(path) || recorderIsRecording_) return didFail();
  const auto answer =
      reading_.onMain([this, path, didFail = std::move(didFail)](const std::optional<PcmSound>& sound) {
        if (!sound || !play(path, *sound)) didFail();
      });
  ThreadManager::executeInBackgroundWithBlock(
      [answer, file = files::fullPathOfFile(path)] { answer(soundOf(file)); });
}

bool AudioController::play(const QString& path, const PcmSound& sound) {
  const auto player = std::make_shared<AudioPlayer>(sound);
  AudioSession& session = AudioSession::shared();
  player->delegate = delegateOf(this, &AudioController::playerEvents_);
  player->setVolume(session.outputVolume);
  if (!player->play()) return false;
  audioPlayer_ = player;
  playingPath_ = path;
  ipodPlaying_ = std::exchange(session.isMusicPlaying, false);
  session.monitorsProximity = session.isRoutedToLoudspeaker = true;
  takeSession(Category::kPlayback);
  proximity_ = observe(kProximityStateDidChangeNotification, [this](const Notification&) {
    takeSession(AudioSession::shared().isNearEar ? Category::kPlayAndRecord : Category::kPlayback);
  });
  resetVolumeTimer_ =
      Timer::repeating(0.2, [this] { audioPlayer_->setVolume(AudioSession::shared().outputVolume); });
  return true;
}

void AudioController::stopPlay() {
  reading_.renew();
  const auto player = std::exchange(audioPlayer_, nullptr);
  if (!player) return;
  player->stop();
  resetVolumeTimer_.stop();
  proximity_.end();
  playingPath_.clear();
  releaseSession();
  AudioSession::shared().monitorsProximity = false;
  if (ipodPlaying_) AudioSession::shared().isMusicPlaying = true;
}
