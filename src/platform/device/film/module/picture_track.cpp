#include "platform/device/film/module/picture_track.h"

#include "platform/device/film/module/film_reader.h"
#include "platform/device/film/module/frame_scaler.h"

namespace {
constexpr double kLate = 0.1;  // seconds; such a picture is left out
constexpr int kMostLeftOut = 5;
constexpr double kRounding = 0.001;
}  // namespace

PictureTrack::PictureTrack(const QString& path, const FilmFacts& facts, FilmRun::Receiver receiver)
    : facts_(facts), receiver_(std::move(receiver)), thread_([this, path] { run(path); }) {}

PictureTrack::~PictureTrack() {
  {
    const Lock lock(mutex_);
    isClosing_ = true;
  }
  changed_.notify_one();
  thread_.join();
}

void PictureTrack::setTime(const FilmTime& time) {
  const Lock lock(mutex_);
  time_ = time;
  changed_.notify_one();
}

void PictureTrack::seek(double seconds) {
  const Lock lock(mutex_);
  time_ = {seconds};
  target_ = seconds;
  isSeeking_ = true;
  hasEnded_ = false;
  changed_.notify_one();
}

bool PictureTrack::isSeeking() {
  const Lock lock(mutex_);
  return isSeeking_;
}

bool PictureTrack::hasEnded() {
  const Lock lock(mutex_);
  return hasEnded_;
}

bool PictureTrack::setLargestFrame(const QSize& pixels) {
  const int width = frameSize().width();
  largest_ = pixels;
  return frameSize().width() > width;
}

QSize PictureTrack::frameSize() const {
  const QSize limit = largest_;
  if (limit.isEmpty() || facts_.size.boundedTo(limit) == facts_.size) return facts_.size;
  return facts_.size.scaled(limit, Qt::KeepAspectRatio).expandedTo({2, 2});
}

// False when a seek or the end came first.
bool PictureTrack::waitUntil(Lock& lock, double seconds) {
  while (!isInterrupted() && !(time_.runs && time_.now() >= seconds)) {
    if (time_.runs) {
      changed_.wait_for(lock, std::chrono::duration<double>(std::min(seconds - time_.now(), 1.0)));
    } else {
      changed_.wait(lock);
    }
  }
  return !isInterrupted();
}

void PictureTrack::run(const QString& path) {
  FilmReader reader(path);
  if (!reader.decodePictures(true) || !reader.next()) return receiver_.failed();
  FrameScaler scaler;
  bool isDue = true;  // the first one, and the one that was sought, show at once
  bool isLast = false;
  bool isEarly = false;  // the one before it shows until then
  int leftOut = 0;

  Lock lock(mutex_);
  while (!isClosing_) {
    if (const auto target = std::exchange(target_, {})) {
      lock.unlock();
      reader.seek(*target);
      int count = 0;
      while (!isClosing_ && reader.next() && ++count && reader.time() < *target - kRounding) {
      }
      isEarly = count > 1 && reader.time() > *target + kRounding;
      isDue = true;
      isLast = false;
      lock.lock();
    }
    if (isDue || isLast || time_.now() < reader.time() + kLate || ++leftOut > kMostLeftOut) {
      leftOut = 0;
      lock.unlock();
      const QImage picture =
          scaler.scaled(isEarly ? reader.frameBefore() : reader.frame(), frameSize(), facts_.rotation);
      lock.lock();
      if (isDue ? isInterrupted() : !waitUntil(lock, reader.time())) continue;
      if (!picture.isNull()) receiver_.frame(picture);
      isDue = isSeeking_ = false;
      if (std::exchange(isEarly, false)) continue;
    }
    if (!isLast) {
      lock.unlock();
      isLast = !reader.next();
      lock.lock();
      if (!isLast || leftOut > 0) continue;  // the last one is never left out
    }
    hasEnded_ = !target_;
    changed_.wait(lock, [this] { return isInterrupted(); });
  }
}
