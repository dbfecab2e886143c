#include "platform/device/film/module/decoder_run.h"
#include "platform/device/film/module/film_reader.h"
#include "platform/device/film/module/frame_scaler.h"
#include "platform/device/modules.h"
#include "platform/device/sound/module/chosen_device.h"

extern "C" {
#include <libavutil/log.h>
}

#include <QCamera>
#include <QMediaCaptureSession>
#include <QMediaDevices>
#include <QVideoFrame>
#include <QVideoSink>

namespace {

class HardwareCamera : public CameraSource {
 public:
  explicit HardwareCamera(const Receiver& receiver) {
    QObject::connect(&sink_, &QVideoSink::videoFrameChanged,
                     [show = receiver.frame, scaler = std::make_shared<FrameScaler>()](
                         const QVideoFrame& frame) { show(scaler->scaled(frame, frame.size(), 0)); });
    QObject::connect(&camera_, &QCamera::errorOccurred, [failed = receiver.failed] { failed(); });
    session_.setCamera(&camera_);
    session_.setVideoSink(&sink_);
    camera_.start();
    if (camera_.error() != QCamera::NoError) receiver.failed();
  }
  ~HardwareCamera() override { camera_.stop(); }

  bool hasTorch() const override { return camera_.isTorchModeSupported(QCamera::TorchOn); }
  void setTorch(bool isOn) override { camera_.setTorchMode(isOn ? QCamera::TorchOn : QCamera::TorchOff); }

 private:
  QVideoSink sink_;
  QCamera camera_;
  QMediaCaptureSession session_;
};

struct Films : FilmModule {
  Films() { av_log_set_level(AV_LOG_QUIET); }

  std::optional<FilmFacts> facts(const QString& path) override {
    FilmReader reader(path);
    auto facts = reader.facts();
    // Neither what a browser has recorded nor plain AAC tells its length.
    if (facts && facts->duration == 0) facts->duration = reader.findEnd();
    return facts;
  }
  QImage firstPicture(const QString& path, const std::function<QSize(const QSize&)>& sizeFor) override {
    FilmReader reader(path);
    const auto facts = reader.facts();
    if (!facts || !reader.decodePictures(false) || !reader.next()) return {};
    return FrameScaler().scaled(reader.frame(), sizeFor(facts->size), facts->rotation);
  }

  std::unique_ptr<FilmRun> open(const QString& path, const FilmFacts& facts,
                                FilmRun::Receiver receiver) override {
    if (facts.size.isEmpty() && chosenDevice(QAudioDevice::Output).isNull()) return nullptr;
    return std::make_unique<DecoderRun>(path, facts, receiver);
  }
  bool hasCamera() override {
    // Qt's other back end needs packages of its own.
    [[maybe_unused]] static const bool isChosen = qputenv("QT_MEDIA_BACKEND", "ffmpeg");
    return !QMediaDevices::videoInputs().isEmpty();
  }
  std::unique_ptr<CameraSource> openCamera(CameraSource::Receiver receiver) override {
    return std::make_unique<HardwareCamera>(receiver);
  }
};

}  // namespace

YARROWEN_MODULE(FilmModule, Films)
