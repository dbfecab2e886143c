#include "protocol/session/reconnect_watcher.h"

#include "protocol/session/engine/session_state.h"
#include "protocol/session/engine/session_timing.h"

#include <algorithm>
#include <iterator>
#include <utility>

void ReconnectWatcher::start(double now) {
  if (isRunning_) return;
  isRunning_ = true;
  attempts_ = 0;
  downSince_ = now;
}

void ReconnectWatcher::stateChanged(int state, double now) {
  const bool wasDown = std::exchange(isDown_, state == session_state::kNotConnected);
  if (isDown_ && !wasDown) downSince_ = now;
  if (state >= session_state::kReceiving) stop();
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
