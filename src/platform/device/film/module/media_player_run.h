#pragma once

#include "platform/device/film/film_module.h"

class QMediaPlayer;

// A run played by Qt. Its player often hangs when it is started again after the end, so it serves one run.
class MediaPlayerRun : public FilmRun {
 public:
  static bool hasLoudspeaker();

  MediaPlayerRun(const QString& path, const FilmFacts& facts, Receiver receiver);
  ~MediaPlayerRun() override;

  void play() override;
  void pause() override;
  void seek(double seconds) override;
  double position() const override;
  void setLargestFrame(const QSize& pixels) override;

 private:
  struct Frames;

  const std::shared_ptr<Frames> frames_;
  std::unique_ptr<QMediaPlayer> player_;
};
