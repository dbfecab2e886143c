#pragma once

#include "platform/device/film/module/film_reader.h"
#include "platform/device/sound/module/sound_line.h"

#include <QAudioSink>
#include <QDeadlineTimer>
#include <QIODevice>

struct SwrContext;

// The sound of a file, decoded as the loudspeaker asks for it; that takes a hundredth of its length. Main
// thread.
class SoundTrack : private QIODevice {
 public:
  explicit SoundTrack(QString path) : path_(std::move(path)) {}
  ~SoundTrack() override;

  void play(double seconds);  // from there; nothing without a loudspeaker
  void stop();
  bool hasEnded() const { return heard_.hasExpired(); }
  bool isPlaying() const { return sink_ && sink_->state() != QAudio::StoppedState && !hasEnded(); }

 private:
  bool isSequential() const override { return true; }
  qint64 bytesAvailable() const override;
  qint64 readData(char* data, qint64 size) override;
  qint64 writeData(const char*, qint64) override { return -1; }
  bool decodeNext();

  const QString path_;
  std::optional<FilmReader> reader_;
  SwrContext* converter_ = nullptr;
  QByteArray samples_;
  std::optional<double> start_;  // until the first samples have been brought into line with it
  QDeadlineTimer heard_{QDeadlineTimer::Forever};  // when the last ones will have left the loudspeaker
  SoundLine<QAudioSink> sink_;
};
