#include "platform/device/film/film_player.h"

#include "platform/base/delegate.h"
#include "platform/base/operation_queue.h"
#include "platform/base/thread_manager.h"
#include "platform/device/film/film_module.h"
#include "platform/device/latest_frame.h"
#include "platform/device/modules.h"

namespace {
// A seek ends with the frame it gives; behind the last frame there is none.
constexpr double kSeekPatience = 1;
}  // namespace

FilmPlayer::FilmPlayer() : view_(std::make_shared<FrameView>()) {}
FilmPlayer::~FilmPlayer() { endRun(); }

void FilmPlayer::open(const QString& path) {
  static auto* const reader = new SerialQueue("films");
  close();
  path_ = path;
  reader->async([path, done = lifetime_.onMain([this](const std::optional<FilmFacts>& facts) {
    didRead(facts);
  })] { done(film_file::facts(path)); });
}

void FilmPlayer::close() {
  endRun();
  status_ = Status::kUnknown;
  facts_ = {};
  view_->setPicture({});
}

void FilmPlayer::didRead(const std::optional<FilmFacts>& facts) {
  facts_ = facts.value_or(FilmFacts());
  if (!facts || !beginRun()) return fail();
  status_ = Status::kReadyToPlay;
  if (isPlaying_) play();
  ask(delegate, &FilmPlayerDelegate::didBecomeReady);
  ask(delegate, &FilmPlayerDelegate::didLoad, 1);
  ask(delegate, &FilmPlayerDelegate::isLikelyToKeepUp);
}

bool FilmPlayer::beginRun() {
  if (run_) return true;
  const auto latest = std::make_shared<LatestFrame>();
  const auto arrived = lifetime_.onMain([this, latest] { show(latest->take()); });
  const FilmRun::Receiver receiver{.frame =
                                       [latest, arrived](const QImage& frame) {
                                         if (latest->put(frame)) arrived();
                                       },
                                   .ended = lifetime_.onMain([this] {
                                     endRun();
                                     ask(delegate, &FilmPlayerDelegate::didFinish);
                                   }),
                                   .failed = lifetime_.onMain([this] { fail(); })};
  if (auto* const module = modules::get<FilmModule>()) run_ = module->open(path_, facts_, receiver);
  if (!run_) return false;
  run_->setLargestFrame(view_->shownPixels());
  view_->shownPixelsDidChange = lifetime_.onMain([this] { run_->setLargestFrame(view_->shownPixels()); });
  return true;
}

void FilmPlayer::endRun() {
  lifetime_.renew();
  if (std::exchange(run_, nullptr)) ThreadManager::returnFreeMemorySoon();
  isPlaying_ = false;
  awake_.reset();
  progress_.stop();
  endSeek(false);
}

void FilmPlayer::show(const QImage& frame) {
  view_->setPicture(frame);
  if (seekPatience_.isRunning()) ask(delegate, &FilmPlayerDelegate::isLikelyToKeepUp);
  endSeek(true);
}

void FilmPlayer::fail() {
  endRun();
  status_ = Status::kFailed;
  ask(delegate, &FilmPlayerDelegate::didFail);
}

double FilmPlayer::currentTime() const { return run_ ? std::min(run_->position(), duration()) : 0; }

void FilmPlayer::play() {
  isPlaying_ = status_ != Status::kFailed;
  if (status_ != Status::kReadyToPlay) return;
  if (!beginRun()) return lifetime_.onMain([this] { fail(); })();
  run_->play();
  if (!awake_) awake_.emplace();
  progress_ = Timer::repeating(progressInterval,
                               [this] { ask(delegate, &FilmPlayerDelegate::didProgress, currentTime()); });
}

void FilmPlayer::pause() {
  isPlaying_ = false;
  awake_.reset();
  progress_.stop();
  if (run_) run_->pause();
}

void FilmPlayer::seek(double seconds, std::function<void(bool)> completion) {
  endSeek(false);
  seekCompletion_ = std::move(completion);
  if (status_ != Status::kReadyToPlay || !std::isfinite(seconds) || !beginRun()) return endSeek(false);
  // Before the first new picture can come.
  lifetime_.onMain([this] { ask(delegate, &FilmPlayerDelegate::bufferDidEmpty); })();
  run_->seek(std::clamp(seconds, 0.0, duration()));
  if (facts_.size.isEmpty()) return endSeek(true);
  seekPatience_ = Timer::once(kSeekPatience, [this] { endSeek(true); });
}

void FilmPlayer::endSeek(bool isFinished) {
  seekPatience_.stop();
  if (seekCompletion_)
    runOnMain([completion = std::exchange(seekCompletion_, {}), isFinished] { completion(isFinished); });
}
