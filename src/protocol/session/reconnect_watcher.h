#pragma once

#include <limits>

// Decides when a session that is down tries to log in again: at once, then after longer and longer times.
// Belongs to its session's engine.
class ReconnectWatcher {
 public:
  static constexpr double kNever = std::numeric_limits<double>::infinity();

  // A running watcher goes on as it is.
  void start(double now);
  void stop() { isRunning_ = false; }
  // The next attempt is due as soon as the session is down; those that have failed count on.
  void hurry() { downSince_ = -kNever; }

  void stateChanged(int state, double now);
  // When the next attempt is due, as long as nothing changes.
  double deadline() const;
  // Counts the attempt that is due; answers how many failed before it.
  int nextAttempt(double now);

 private:
  bool isRunning_ = false;
  bool isDown_ = true;
  double downSince_ = 0;
  int attempts_ = 0;
};
