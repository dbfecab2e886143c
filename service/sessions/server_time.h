#pragma once

#include "platform/base/clock.h"

#include <algorithm>

// The servers' time in seconds since 1970. Clients ask for what changed after the last change that they know,
// so no two changes may have the same time.
class ServerTime {
 public:
  static quint32 now() { return quint32(Clock::shared().since1970()); }
  quint32 ofNextChange() { return last_ = std::max(now(), last_ + 1); }

 private:
  quint32 last_ = 0;
};
