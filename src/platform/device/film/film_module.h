#pragma once

#include "platform/device/camera/camera_source.h"
#include "platform/device/film/film_file.h"

#include <memory>

// One run through a film or sound file, until its end. Main thread.
class FilmRun {
 public:
  // All may be called on any thread, also after the run has gone.
  struct Receiver {
    std::function<void(const QImage&)> frame;  // upright
    std::function<void()> ended;
    std::function<void()> failed;
  };

  virtual ~FilmRun() = default;
  virtual void play() = 0;
  virtual void pause() = 0;
  virtual void seek(double seconds) = 0;  // a paused film gives one frame for it
  virtual double position() const = 0;
  virtual void setLargestFrame(const QSize& pixels) = 0;  // a paused film gives a larger one at once
};

// What the module for films and cameras does.
struct FilmModule {
  static constexpr char kName[] = "film";
  virtual ~FilmModule() = default;

  // Any thread.
  virtual std::optional<FilmFacts> facts(const QString& path) = 0;
  virtual QImage firstPicture(const QString& path, const std::function<QSize(const QSize&)>& sizeFor) = 0;

  // Main thread. A run begins paused; null when it could be neither seen nor heard.
  virtual std::unique_ptr<FilmRun> open(const QString& path, const FilmFacts& facts,
                                        FilmRun::Receiver receiver) = 0;
  virtual bool hasCamera() = 0;
  virtual std::unique_ptr<CameraSource> openCamera(CameraSource::Receiver receiver) = 0;
};
