#include "platform/base/turn.h"

#include "platform/base/log.h"
#include "platform/base/main_queue.h"

#include <cxxabi.h>
#include <ctime>
#include <memory>

namespace {

constexpr double kLongTurn = 0.05, kTellingPart = 0.01;

Turn* currentTurn = nullptr;
Turn::Longest longestTurn;

double processorSeconds() {
  timespec spent{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &spent);
  return double(spent.tv_sec) + double(spent.tv_nsec) * 1e-9;
}

}  // namespace

#ifdef NDEBUG
std::atomic<bool> Turn::areWatched_{false};
#else
std::atomic<bool> Turn::areWatched_{true};
#endif

QString Turn::nameOf(const std::type_info& work) {
  const std::unique_ptr<char, void (*)(void*)> name(
      abi::__cxa_demangle(work.name(), nullptr, nullptr, nullptr), std::free);
  return QString::fromLatin1(name ? name.get() : work.name()).remove("(anonymous namespace)::").left(150);
}

void Turn::begin() {
  if (!MainQueue::isMainThread()) return;
  isCounted_ = true;
  outer_ = std::exchange(currentTurn, this);
  start_ = std::chrono::steady_clock::now();
  if (!outer_ || whose_ == kForeign) processorStart_ = processorSeconds();
}

void Turn::end() {
  currentTurn = outer_;
  const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start_).count();
  if (outer_) {
    outer_->foreignSeconds_ += whose_ == kForeign ? processorSeconds() - processorStart_ : foreignSeconds_;
    if (seconds < kTellingPart || seconds <= outer_->longestPart_) return;
    outer_->longestPart_ = seconds;
    outer_->part_ = description();
    return;
  }
  const double spent = processorSeconds() - processorStart_;
  const double own = spent - foreignSeconds_;
  if (own > longestTurn.processorSeconds) longestTurn = {own, description()};
  if (seconds < kLongTurn) return;
  logInfo(QString("The main thread was held for %1 ms, %2 of them by the processor: %3")
              .arg(qRound(seconds * 1000))
              .arg(qRound(spent * 1000))
              .arg(description()));
}

QString Turn::description() const { return nameOf(work_) + (part_.isEmpty() ? QString() : " > " + part_); }

Turn::Longest Turn::takeLongest() { return std::exchange(longestTurn, {}); }
