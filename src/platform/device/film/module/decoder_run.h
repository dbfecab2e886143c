#pragma once

#include "platform/device/film/film_module.h"
#include "platform/device/film/module/picture_track.h"
#include "platform/device/film/module/sound_track.h"

#include <QTimer>

// A run of the two tracks of a file, which go by the real time, the pictures as much later as the loudspeaker
// takes. Qt's own player hangs after its end, after quick seeks and when the sound server goes, and opens
// whatever a play list names.
class DecoderRun : public FilmRun {
 public:
  DecoderRun(const QString& path, const FilmFacts& facts, const Receiver& receiver);

  void play() override;
  void pause() override;
  void seek(double seconds) override;
  double position() const override { return time_.now(); }
  void setLargestFrame(const QSize& pixels) override;

 private:
  void setTime(double seconds, bool plays);
  void followSound();
  void lookForEnd();

  const Receiver receiver_;
  bool isPlaying_ = false;
  FilmTime time_;
  std::optional<PictureTrack> pictures_;
  std::optional<SoundTrack> sound_;
  QTimer watch_;
};
