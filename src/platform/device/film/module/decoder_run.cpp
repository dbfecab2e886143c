#include "platform/device/film/module/decoder_run.h"

namespace {
constexpr int kMillisecondsBetweenLooks = 50;
constexpr int kMillisecondsWhileSeeking = 5;
}  // namespace

DecoderRun::DecoderRun(const QString& path, const FilmFacts& facts, const Receiver& receiver)
    : receiver_(receiver) {
  if (!facts.size.isEmpty()) pictures_.emplace(path, facts, receiver);
  if (facts.hasSound) sound_.emplace(path, pictures_.has_value());
  watch_.callOnTimeout([this] {
    if (!time_.runs) return setTime(position(), true);
    if (pictures_ && sound_) followSound();
    lookForEnd();
  });
}

void DecoderRun::play() {
  if (!isPlaying_) setTime(position(), true);
}

void DecoderRun::pause() { setTime(position(), false); }

void DecoderRun::seek(double seconds) {
  if (pictures_) pictures_->seek(seconds);
  setTime(seconds, isPlaying_);
}

void DecoderRun::setTime(double seconds, bool plays) {
  isPlaying_ = plays;
  // Time and sound wait for the picture, or a busy machine would play the first seconds in the dark.
  const bool runs = plays && !(pictures_ && pictures_->isSeeking());
  if (sound_) runs ? sound_->play(seconds) : sound_->stop();
  time_ = {seconds, runs};
  if (sound_) time_.delay(sound_->delay());
  if (pictures_) pictures_->setTime(time_);
  plays ? watch_.start(runs ? kMillisecondsBetweenLooks : kMillisecondsWhileSeeking) : watch_.stop();
}

void DecoderRun::setLargestFrame(const QSize& pixels) {
  if (pictures_ && pictures_->setLargestFrame(pixels) && !isPlaying_) seek(position());
}

// The lips move when the words are heard.
void DecoderRun::followSound() {
  const double delay = sound_->findDelay();
  if (delay == 0) return;
  time_.delay(delay);
  pictures_->setTime(time_);
}

void DecoderRun::lookForEnd() {
  if ((pictures_ && !pictures_->hasEnded()) || (sound_ && sound_->isPlaying())) return;
  watch_.stop();
  // A film goes on without its sound; a piece of music that nobody could hear has failed.
  pictures_ || (sound_ && sound_->hasEnded()) ? receiver_.ended() : receiver_.failed();
}
