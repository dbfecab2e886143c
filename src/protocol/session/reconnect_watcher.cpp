#include "protocol/session/reconnect_watcher.h"

#include "protocol/session/engine/session_timing.h"

#include <algorithm>
#include <iterator>

void ReconnectWatcher::start(double now) {
  if (isRunning_) return;
  isRunning_ = true;
  attempts_ = 0;
  downSince_ = now;
}

void ReconnectWatcher::stateChanged(int state, double now) {
  if (state == 0 && !isDown_) downSince_ = now;
  isDown_ = state == 0;
  if (state >= 2) stop();
}

double ReconnectWatcher::deadline() const {
  if (!isRunning_ || !isDown_) return kNever;
  const int last = int(std::size(session_timing::kLoginWaits)) - 1;
  return downSince_ + session_timing::kLoginWaits[std::min(attempts_, last)];
}

int ReconnectWatcher::nextAttempt(double now) {
  downSince_ = now;  // nobody may answer the report; then the next one follows from here
  return attempts_++;
}
