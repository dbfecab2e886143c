#pragma once

#include "platform/device/film/film_module.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

// Where a film stands. It goes by the real time, as the sound does.
struct FilmTime {
  using Clock = std::chrono::steady_clock;

  double seconds = 0;
  bool runs = false;
  Clock::time_point since = Clock::now();

  double now() const {
    return seconds + (runs ? std::max(0.0, std::chrono::duration<double>(Clock::now() - since).count()) : 0);
  }
  void delay(double by) {
    since += std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(by));
  }
};

// Decodes the pictures of a film on a thread of its own, and hands each on when its time has come.
class PictureTrack {
 public:
  PictureTrack(const QString& path, const FilmFacts& facts, FilmRun::Receiver receiver);
  ~PictureTrack();

  void setTime(const FilmTime& time);
  void seek(double seconds);  // shows the picture there, and stands still until the time is set
  bool setLargestFrame(const QSize& pixels);  // whether the next pictures are larger
  bool isSeeking();  // the first picture, or the one that was sought, is still to come
  bool hasEnded();

 private:
  using Lock = std::unique_lock<std::mutex>;

  void run(const QString& path);
  QSize frameSize() const;
  bool waitUntil(Lock& lock, double seconds);
  bool isInterrupted() const { return isClosing_ || target_; }

  const FilmFacts facts_;
  const FilmRun::Receiver receiver_;
  std::atomic<QSize> largest_{QSize()};
  std::atomic<bool> isClosing_{false};

  std::mutex mutex_;
  std::condition_variable changed_;
  FilmTime time_;
  std::optional<double> target_;
  bool isSeeking_ = true;
  bool hasEnded_ = false;

  std::thread thread_;
};
