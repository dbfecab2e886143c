#pragma once

#include "platform/device/film/module/film_reader.h"
#include "platform/device/film/module/picture_track.h"
#include "platform/device/sound/module/sound_line.h"

#include <QAudioSink>
#include <QDeadlineTimer>
#include <QIODevice>

struct SwrContext;

// The sound of a file, decoded as the loudspeaker asks for it; that takes a hundredth of its length. Main
// thread.
class SoundTrack : private QIODevice {
 public:
  // That of a film leaves out what came too late for its pictures; of music nothing is left out.
  SoundTrack(QString path, bool hasPictures) : path_(std::move(path)), hasPictures_(hasPictures) {}
  ~SoundTrack() override;

  void play(double seconds);  // from there; nothing without a loudspeaker
  void stop();
  bool hasEnded() const { return heard_.hasExpired(); }
  bool isPlaying() const { return sink_ && sink_->state() != QAudio::StoppedState && !hasEnded(); }
  // Seconds until a sample is heard, most of all with wireless headphones.
  double delay() const { return isPlaying() ? delay_ : 0; }
  // What to add to that, now that the sound server knows better; to be asked again and again.
  double findDelay();

 private:
  bool isSequential() const override { return true; }
  qint64 bytesAvailable() const override;
  qint64 readData(char* data, qint64 size) override;
  qint64 writeData(const char*, qint64) override { return -1; }
  void beginAt(const FilmTime& time);
  FilmTime heardFrom(double seconds) const;  // what is given next
  bool decodeNext();

  const QString path_;
  const bool hasPictures_;
  std::optional<FilmReader> reader_;
  SwrContext* converter_ = nullptr;
  QByteArray samples_;
  std::optional<double> start_;  // until the first samples have been brought into line with it
  FilmTime begun_;               // when the first of it is heard
  qint64 given_ = 0;             // bytes, since then
  qint64 givenBefore_ = 0;       // to the same loudspeaker
  double delay_ = 0.15;          // of most loudspeakers
  int looks_ = 0;                // for the delay, since the loudspeaker began
  double leastChange_ = 0;
  QDeadlineTimer heard_{QDeadlineTimer::Forever};  // when the last ones will have left the loudspeaker
  SoundLine<QAudioSink> sink_;
};
