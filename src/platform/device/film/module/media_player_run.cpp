#include "platform/device/film/module/media_player_run.h"

#include "platform/device/film/module/frame_scaler.h"

#include <QAudioDevice>
#include <QAudioOutput>
#include <QMediaDevices>
#include <QMediaPlayer>
#include <QVideoFrame>
#include <QVideoSink>

// Frames are scaled on the thread that brings them.
struct MediaPlayerRun::Frames {
  FilmFacts facts;
  std::function<void(const QImage&)> show;
  std::atomic<QSize> largest;
  std::mutex mutex;
  FrameScaler scaler;

  void arrive(const QVideoFrame& frame) {
    if (facts.size.isEmpty()) return;  // the cover of a piece of music
    QSize size = facts.size;
    if (const QSize limit = largest; !limit.isEmpty() && size.boundedTo(limit) != size) {
      size = size.scaled(limit, Qt::KeepAspectRatio).expandedTo({2, 2});
    }
    const std::lock_guard lock(mutex);
    if (const QImage picture = scaler.scaled(frame, size, facts.rotation); !picture.isNull()) show(picture);
  }
};

bool MediaPlayerRun::hasLoudspeaker() { return !QMediaDevices::defaultAudioOutput().isNull(); }

MediaPlayerRun::MediaPlayerRun(const QString& path, const FilmFacts& facts, Receiver receiver)
    : frames_(std::make_shared<Frames>()), player_(std::make_unique<QMediaPlayer>()) {
  frames_->facts = facts;
  frames_->show = std::move(receiver.frame);
  QMediaPlayer* const player = player_.get();
  auto* const sink = new QVideoSink(player);
  QObject::connect(sink, &QVideoSink::videoFrameChanged,
                   [frames = frames_](const QVideoFrame& frame) { frames->arrive(frame); });
  player->setVideoSink(sink);
  // An output without a device behind it crashes the player.
  if (facts.hasSound && hasLoudspeaker()) player->setAudioOutput(new QAudioOutput(player));
  QObject::connect(player, &QMediaPlayer::errorOccurred, [failed = receiver.failed] { failed(); });
  QObject::connect(player, &QMediaPlayer::mediaStatusChanged, [receiver](QMediaPlayer::MediaStatus status) {
    if (status == QMediaPlayer::EndOfMedia) receiver.ended();
    if (status == QMediaPlayer::InvalidMedia) receiver.failed();
  });
  player->setSource(QUrl::fromLocalFile(path));
  player->pause();
}

MediaPlayerRun::~MediaPlayerRun() = default;

void MediaPlayerRun::play() { player_->play(); }
void MediaPlayerRun::pause() { player_->pause(); }
void MediaPlayerRun::seek(double seconds) { player_->setPosition(qRound64(seconds * 1000)); }
double MediaPlayerRun::position() const { return double(player_->position()) / 1000; }
void MediaPlayerRun::setLargestFrame(const QSize& pixels) { frames_->largest = pixels; }
