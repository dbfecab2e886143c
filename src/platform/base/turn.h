#pragma once

#include <atomic>
#include <chrono>
#include <QString>
#include <typeinfo>

// What keeps the main thread from the user: one block of its queue, one touch or key, one layout, one
// painting. While turns are watched, as always in a debug build, a long one leaves a line in the log with
// what it did.
//
//   const Turn turn(block.target_type());
//
// The type of a closure names the function that it stands in. A turn inside another one tells more of it.
// Elsewhere than on the main thread this does nothing.
class Turn {
 public:
  // Some of it a library does, which nobody here can cut into pieces.
  enum Whose { kOurs, kForeign };

  explicit Turn(const std::type_info& work, Whose whose = kOurs) : work_(work), whose_(whose) {
    if (areWatched()) begin();
  }
  ~Turn() {
    if (isCounted_) end();
  }
  Turn(const Turn&) = delete;
  Turn& operator=(const Turn&) = delete;

  static void watch() { areWatched_ = true; }
  static bool areWatched() { return areWatched_.load(std::memory_order_relaxed); }
  static QString nameOf(const std::type_info& work);

  struct Longest {
    double processorSeconds = 0;  // neither waiting nor foreign work counts
    QString work;
  };
  // The longest one since the last call. Main thread.
  static Longest takeLongest();

 private:
  void begin();
  void end();
  QString description() const;

  static std::atomic<bool> areWatched_;

  const std::type_info& work_;
  const Whose whose_;
  bool isCounted_ = false;
  Turn* outer_ = nullptr;
  std::chrono::steady_clock::time_point start_;
  double processorStart_ = 0, foreignSeconds_ = 0;
  double longestPart_ = 0;
  QString part_;
};
